/**
 * Builds the carrier: a saucer whose top is one smooth flight deck, with all
 * detail on its sides and below. Lengths are model units; the model is drawn
 * larger by `CARRIER_SCALE` round an unchanged play area.
 */
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferGeometry,
  type CanvasTexture,
  CircleGeometry,
  ConeGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  InstancedMesh,
  LatheGeometry,
  type Material,
  Mesh,
  MeshBasicMaterial,
  type MeshBasicMaterialParameters,
  MeshLambertMaterial,
  type MeshLambertMaterialParameters,
  MeshStandardMaterial,
  Object3D,
  PlaneGeometry,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
  TorusGeometry,
  Vector2,
} from "three";
import { RoundedBoxGeometry } from "three/examples/jsm/geometries/RoundedBoxGeometry.js";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { ops } from "../core/operations";
import { finishTexture } from "../scene/painting";
import { keepTreeAlive } from "../scene/shared-marks";
import { shapeDeckLights } from "./deck-lights";
import { paintDeck } from "./deck-painting";
import { paintHullPlates, paintRunningLights, paintWindows } from "./hull-painting";

/**
 * buildCarrier makes the model from turned profiles, merged rings and instanced parts set round
 * the centre, and hands it back as a Carrier whose handles the frame hook moves and recolours.
 * Lights made by `light` go into sectorMaterials and start white, while the flames keep their own
 * colour. What lies below the rim is gathered in one group so that it can be hidden together.
 * Radii and heights are matched by hand between neighbouring parts, so a change to one may need a
 * change to the next.
 */
export const CARRIER_SCALE = 1.3;
const DECK_RADIUS = 14;
const HALO_RADIUS = 16.7;
const TURN = Math.PI * 2;
const FLAME = 0x7fe8ff;

export interface Carrier {
  group: Group;
  /** All that the rim hides from a camera above it. */
  underside: Group;
  /** The ring of armour that floats round the rim. */
  halo: Group;
  /** Everything in the sector's colour. */
  sectorMaterials: (MeshBasicMaterial | SpriteMaterial)[];
  runningLights: CanvasTexture;
  flames: InstancedMesh<BufferGeometry, MeshBasicMaterial>;
  /** Where each flame burns, and the offset of its flicker. */
  flamePlaces: { x: number; z: number; phase: number }[];
  keelGlow: SpriteMaterial;
}

/**
 * The frame hook sets the flames to this height again, so it must be the one used in the build.
 * The cone is 2.6 long about its middle and reaches from -3.4 to -6 before the flicker scales it.
 */
export const FLAME_HEIGHT = -4.7;

/** Builds the whole model in the present quality; its lights are still white. */
export function buildCarrier(): Carrier {
  const low = ops.getGraphicsQuality() === "low";
  const segments = ops.getQualityNumber(72, 112, 160);
  const engines = low ? 6 : 10;
  const sectorMaterials: Carrier["sectorMaterials"] = [];

  const light = (options: MeshBasicMaterialParameters) => {
    const material = glow(options);
    sectorMaterials.push(material);
    return material;
  };
  const around = { anisotropy: 4, repeat: [6, 1] } as const;
  const plates = finishTexture(paintHullPlates(), around);
  const runningLights = finishTexture(paintRunningLights(), { anisotropy: 4, repeat: [12, 1] });
  const group = new Group();
  group.name = "virizaCarrierV2";
  group.scale.setScalar(CARRIER_SCALE);

  const deck = new Mesh(
    new CircleGeometry(DECK_RADIUS, segments).rotateX(-Math.PI / 2),
    metal(0x8a96a8, 0.74, 0.25, {
      map: finishTexture(paintDeck(low ? 512 : 1024), { anisotropy: 4 }),
      dithering: true,
    }),
  );
  deck.receiveShadow = true;

  // Raised by 0.012, since two surfaces at one depth flicker through each other. The sector's
  // colour multiplies the vertex colours, so their shading stays.
  const deckLights = new Mesh(
    shapeDeckLights(DECK_RADIUS, segments).translate(0, 0.012, 0),
    light({ opacity: 0.5, vertexColors: true }),
  );
  const rim = new Mesh(
    profile(segments, [14.06, 0], [14.55, -0.04], [15.2, -0.2], [15.35, -0.45], [15.35, -1.05], [15.15, -1.3]),
    metal(0x6a7586, 0.34, 0.78, { map: plates, emissive: 0x0b1018 }),
  );
  const band = new Mesh(
    new CylinderGeometry(15.71, 15.71, 0.09, segments, 1, true).translate(0, -0.36, 0),
    light({ side: DoubleSide, map: runningLights }),
  );
  // Begins at the point where the rim ends, so the two shells close; move both together. White
  // emissive lets the windows keep their painted colours, as it multiplies the map.
  const belly = new Mesh(
    profile(
      segments,
      [15.15, -1.3],
      [14.2, -1.75],
      [12.4, -2.35],
      [10, -2.9],
      [7.4, -3.35],
      [4.8, -3.7],
      [2.6, -3.9],
      [0, -3.95],
    ),
    metal(0x6a7586, 0.42, 0.7, { map: plates, emissive: 0xffffff, emissiveMap: finishTexture(paintWindows(), around) }),
  );
  const ribs = new Mesh(
    flatRings(0.11, segments, [14.25, -1.72], [12.3, -2.36], [9.9, -2.9], [7.3, -3.36]),
    metal(0x2a313c, 0.3, 0.9),
  );
  const glowLines = new Mesh(flatRings(0.045, segments, [13.3, -2.08], [8.6, -3.16]), light({ opacity: 0.9 }));
  // Only the lower half of a sphere. Its open edge at -3.9 hides just inside the belly, whose
  // surface is a little lower there.
  const keel = new Mesh(
    new SphereGeometry(1.7, 32, 12, 0, TURN, Math.PI / 2, Math.PI / 2).translate(0, -3.9, 0),
    light({ opacity: 0.85 }),
  );
  const keelGlow = new SpriteMaterial({
    map: ops.getGlowTexture(),
    opacity: 0.9,
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
  });
  sectorMaterials.push(keelGlow);
  const keelSprite = new Sprite(keelGlow);
  keelSprite.position.y = -4.6;
  keelSprite.scale.setScalar(7);

  const blocks = placedAround(
    low ? 24 : 40,
    15.47,
    -0.75,
    new RoundedBoxGeometry(1.5, 0.5, 0.42, 1, 0.06),
    metal(0x3b4554, 0.3, 0.9),
  );

  // Nozzles, flames and glows share count, radius and first angle, so they line up on one axis for
  // each engine.
  const atEngines = (height: number, shape: BufferGeometry, material: Material) =>
    placedAround(engines, 10.6, height, shape, material, 0.2);
  const nozzles = atEngines(
    -3.05,
    new CylinderGeometry(0.62, 0.85, 0.9, 24, 1, true),
    metal(0x232a35, 0.35, 0.9, { side: DoubleSide }),
  );
  const flames = atEngines(
    FLAME_HEIGHT,
    new ConeGeometry(0.55, 2.6, 16, 1, true).rotateX(Math.PI),
    glow({ color: FLAME, opacity: 0.55 }),
  );
  const engineGlows = atEngines(
    -3.5,
    new PlaneGeometry(2.4, 2.4).rotateX(Math.PI / 2),
    glow({ color: FLAME, opacity: 0.8, map: ops.getGlowTexture() }),
  );

  const halo = new Group();
  halo.position.y = -0.95;
  const haloParts = low ? 16 : 24;
  // The light strips stand out of the armour: its outer face is at 16.7 + 0.425 = 17.125, and they
  // reach 17.17.
  halo.add(
    placedAround(
      haloParts,
      HALO_RADIUS,
      0,
      new RoundedBoxGeometry(3.2, 0.34, 0.85, 1, 0.07),
      metal(0x46505f, 0.32, 0.88),
    ),
    placedAround(haloParts, 17.14, 0.02, new BoxGeometry(2.2, 0.06, 0.06), light({ opacity: 0.95 })),
  );

  const underside = new Group();
  underside.add(belly, ribs, glowLines, nozzles, flames, engineGlows, keel, keelSprite);
  group.add(deck, deckLights, rim, blocks, band, halo, underside);
  keepTreeAlive(group);
  // Repeats the angles and radius of atEngines, because the frame hook writes the flame matrices
  // anew from these places; a difference would move the flames off their nozzles. With 10 engines
  // the sixth is at 0.2 plus half a turn, with phase 4.5.
  const flamePlaces = Array.from({ length: engines }, (_, i) => {
    const angle = 0.2 + (i / engines) * TURN;
    return { x: Math.cos(angle) * 10.6, z: Math.sin(angle) * 10.6, phase: i * 0.9 };
  });
  return {
    group,
    underside,
    halo,
    sectorMaterials,
    runningLights,
    flames: flames as Carrier["flames"],
    flamePlaces,
    keelGlow,
  };
}

/** Polished metal, or a plain surface as bright where the quality has no reflections. */
function metal(color: number, roughness: number, metalness: number, more: MeshLambertMaterialParameters = {}) {
  if (ops.getGraphicsQuality() !== "low") return new MeshStandardMaterial({ color, roughness, metalness, ...more });
  const plain = new MeshLambertMaterial({ color, ...more });
  // A Lambert material has no metalness, so the colour is darkened instead: a metalness of 0.9
  // leaves 0.55 of it.
  plain.color.multiplyScalar(1 - 0.5 * metalness);
  return plain;
}

/**
 * Glows add to what is behind them and write no depth, so they do not cut each other out. The
 * options come last and can override these settings.
 */
function glow(options: MeshBasicMaterialParameters): MeshBasicMaterial {
  return new MeshBasicMaterial({ transparent: true, blending: AdditiveBlending, depthWrite: false, ...options });
}

/** A surface of revolution through points of radius and height, from the outside inwards. */
function profile(segments: number, ...points: [number, number][]): BufferGeometry {
  // Reversed because a lathe faces outwards when its points run upwards; in the order given, the
  // surfaces would face inwards and be culled.
  return new LatheGeometry(points.map(([radius, height]) => new Vector2(radius, height)).reverse(), segments);
}

function flatRings(tube: number, segments: number, ...rings: [number, number][]): BufferGeometry {
  return mergeGeometries(
    rings.map(([radius, height]) =>
      new TorusGeometry(radius, tube, 8, segments).rotateX(Math.PI / 2).translate(0, height, 0),
    ),
  );
}

/**
 * Scratch object for the instanced rings; setMatrixAt copies the numbers, so one can serve part
 * after part.
 */
const place = new Object3D();

/** Equal parts evenly round the carrier, their x side along the rim, in one draw. */
function placedAround(
  count: number,
  radius: number,
  height: number,
  shape: BufferGeometry,
  material: Material,
  firstAngle = 0,
): InstancedMesh {
  const mesh = new InstancedMesh(shape, material, count);
  // The ring is always in view, and its bounds would be those of one part.
  mesh.frustumCulled = false;
  for (let i = 0; i < count; i++) {
    const angle = firstAngle + (i / count) * TURN;
    place.position.set(Math.cos(angle) * radius, height, Math.sin(angle) * radius);
    // Angles here grow from x to z while a turn about y goes the other way, hence the minus. At
    // angle 0 the part sits on the x axis with its own x side along z.
    place.rotation.y = -angle - Math.PI / 2;
    place.updateMatrix();
    mesh.setMatrixAt(i, place.matrix);
  }
  return mesh;
}
