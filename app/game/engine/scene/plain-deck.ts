/**
 * The fallback deck if the carrier model can't be built: a disc with plates, lines and an edge ring, with streaks
 * rushing past below. The platform model replaces plates and lines once it has loaded.
 */

import {
  AdditiveBlending,
  BoxGeometry,
  CircleGeometry,
  Color,
  ConeGeometry,
  CylinderGeometry,
  Group,
  InstancedMesh,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  Object3D,
  TorusGeometry,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LEVELS, type SectorRow } from "../../core/tables";
import { ARENA_RADIUS } from "../../core/tables/constants";
import { random, randomBetween } from "../../core/values/random";
import { blendHexColors, cachedTexture } from "./canvas-textures";
import { paintPlating, paintSeamGlow } from "./deck-plating";
import { DECK_SURFACE_SKINS, type DeckSkin } from "./deck-skins.data";
import { removeAndRetire } from "./disposal";
import { createFrameScale } from "./frame-scale";
import { getQualityNumber } from "./quality";

/** The deck's size relative to the play area. */
const DECK_SCALE = 1.39;
const FULL_TURN = Math.PI * 2;
/**
 * Both the building and the colouring loop run to this count, so it must equal the mesh's number
 * of instances.
 */
const PLATE_COUNT = 16;
const WAKE_COLORS = [0xff9b42, 0x49f5ff];
const STREAK_COLORS = [0x49f5ff, 0xffd34f, 0x7df9ff, 0xff8bd1];

/** Scratch object for instance matrices. */
const dummy = new Object3D();
/**
 * Set only while the simple plates are in the scene; `applyDeckSurfaceSkin` skips their colours
 * otherwise.
 */
let plates: InstancedMesh<BoxGeometry, MeshStandardMaterial> | undefined;
/**
 * Entry i drives instance i of the streak mesh, so the list and the mesh must be made with the
 * same count.
 */
let streaks: { x: number; y: number; z: number; length: number; speed: number; color: number }[] = [];

/** Builds the plain deck. */
export function addPlainDeck(): void {
  // A circle is built facing positive z; the rotation lays it flat, facing up.
  const disc = new Mesh(new CircleGeometry(13 * DECK_SCALE, 96).rotateX(-Math.PI / 2), new MeshStandardMaterial());
  disc.receiveShadow = true;
  stage.ground = disc;

  stage.realmRing = new Mesh(new TorusGeometry((ARENA_RADIUS + 0.55) * 1.22, 0.035, 6, 160), glowMaterial(0.38));
  stage.realmRing.rotation.x = Math.PI / 2;
  stage.realmRing.position.y = 0.18;

  stage.platformLines = buildPlatformLines();
  stage.flightStreaks = buildStreaks();
  stage.deckEngineWake = buildWake();
  stage.scene.add(disc, stage.realmRing, stage.platformLines, stage.flightStreaks, stage.deckEngineWake);
  // Needs `stage.ground`, `stage.realmRing` and `plates`, so it has to follow the lines that set
  // them.
  applyDeckSurfaceSkin();
  emit("plainDeckBuilt");
}

/**
 * Without depth writing, overlapping glows add up instead of cutting each other off.
 */
const glowMaterial = (opacity: number, color = 0xffffff) =>
  new MeshBasicMaterial({ color, opacity, transparent: true, depthWrite: false, blending: AdditiveBlending });

/** Two rings of plates, with lines and a core between them. */
function buildPlatformLines(): Group {
  const lines = new Group();
  // The grid and core keep the first sector's ring colour, since `applyDeckSurfaceSkin` doesn't
  // touch them.
  const { ring } = LEVELS[0] as SectorRow;
  plates = new InstancedMesh(new BoxGeometry(2.1, 0.035, 0.72), new MeshStandardMaterial(), PLATE_COUNT);
  for (let i = 0; i < PLATE_COUNT; i++) {
    // Plates are 22.5 degrees apart and alternate between the rings. Plate 1 is on the outer one,
    // at about x 5.45 and z 2.26.
    const angle = (i / PLATE_COUNT) * FULL_TURN;
    const radius = i % 2 ? 5.9 : 3.45;
    dummy.position.set(Math.cos(angle) * radius, 0, Math.sin(angle) * radius);
    // The negative angle points each plate's long side away from the centre, because a positive
    // turn about y leads from x towards negative z.
    dummy.rotation.set(0, -angle, 0);
    dummy.updateMatrix();
    plates.setMatrixAt(i, dummy.matrix);
  }
  const rings = [2.4, 4.8, 7.2, 9.35].map((radius) => new TorusGeometry(radius, 0.018, 8, 120).rotateX(Math.PI / 2));
  // Each bar passes through the centre, so 12 bars over half a turn give 24 arms, 15 degrees
  // apart. A full turn would lay bars on top of each other.
  const spokes = Array.from({ length: 12 }, (_, i) =>
    new BoxGeometry(ARENA_RADIUS * 1.82, 0.018, 0.028).rotateY((i / 12) * Math.PI),
  );
  // Merged into one geometry, the rings and spokes need a single draw call.
  const grid = new Mesh(mergeGeometries([...rings, ...spokes]), glowMaterial(0.42, ring));
  const core = new Mesh(
    new CylinderGeometry(1.2, 1.2, 0.06, 6),
    new MeshStandardMaterial({
      color: 0x101827,
      metalness: 0.8,
      roughness: 0.22,
      emissive: ring,
      emissiveIntensity: 0.18,
    }),
  );
  lines.add(plates, grid, core);
  lines.position.y = 0.09;
  lines.scale.set(1.27, 1, 1.32);
  return lines;
}

function buildStreaks(): InstancedMesh {
  // Read once: a later change of quality doesn't alter the number of streaks.
  const count = getQualityNumber(22, 44, 72);
  streaks = Array.from({ length: count }, (_, i) => ({
    x: randomBetween(-16, 16),
    y: randomBetween(-0.34, -0.08),
    z: randomBetween(-24, 15),
    length: randomBetween(1.2, 3.8),
    speed: randomBetween(0.18, 0.42),
    color: STREAK_COLORS[i % 4] as number,
  }));
  const mesh = new InstancedMesh(new BoxGeometry(0.05, 0.012, 1), glowMaterial(0.6), count);
  // The instances keep moving, so bounds computed once for the mesh would go stale and could hide
  // visible streaks.
  mesh.frustumCulled = false;
  return mesh;
}

function buildWake(): Group {
  const wake = new Group();
  for (let i = 0; i < getQualityNumber(3, 5, 8); i++) {
    const plume = new Mesh(
      new ConeGeometry(0.16 + 0.012 * i, 3.5 + 0.28 * i, 18).rotateX(-Math.PI / 2),
      glowMaterial(0.18, WAKE_COLORS[i % 2]),
    );
    plume.position.set((i - 3.5) * 1.9, -0.26, 10.8 + 0.8 * (i % 2));
    wake.add(plume);
  }
  return wake;
}

/** Replaces the plain deck's plates and lines with the loaded platform model. */
export function rebuildFlightDeckFromAssets(): void {
  const { carrierPlatformModel, platformLines, scene } = stage;
  // Either the model or the plain deck may not exist yet; then nothing changes.
  if (!carrierPlatformModel || !platformLines) return;
  removeAndRetire({ mesh: platformLines });
  // The old plates are retired, so later skin changes mustn't write to them.
  plates = undefined;
  stage.platformLines = carrierPlatformModel.clone();
  // The same stretch as in `buildPlatformLines`, so the model covers the same outline.
  stage.platformLines.scale.set(1.27, 1, 1.32);
  scene.add(stage.platformLines);
  emit("plainDeckBuilt");
}

/** Applies a sector's colours and plating to the plain deck. */
export function applyDeckSurfaceSkin(index: number = run.levelIndex): void {
  const { ground: disc, realmRing } = stage;
  if (!disc || !realmRing) return;
  // Skins repeat when the index passes the end of their list, while a sector missing from `LEVELS`
  // uses the first one's colours.
  const skin = DECK_SURFACE_SKINS[index % DECK_SURFACE_SKINS.length] as DeckSkin;
  const { ground, ring } = (LEVELS[index] ?? LEVELS[0]) as SectorRow;
  const [plating, seams] = platingTextures(skin.repeat);
  const { material } = disc as Mesh<CircleGeometry, MeshStandardMaterial>;
  // Adding a map to a material that had none changes its shader, which `needsUpdate` makes
  // three.js rebuild.
  Object.assign(material, { map: plating, emissiveMap: seams, emissiveIntensity: 0.85, needsUpdate: true });
  // Limits how mirror-like the disc gets: a skin with metalness 0.8 and roughness 0.3 ends up at
  // 0.6 and 0.42.
  Object.assign(material, { metalness: Math.min(0.6, skin.metalness), roughness: Math.max(0.42, skin.roughness) });
  material.color.setHex(blendHexColors(skin.color, ground, 0.28));
  material.emissive.setHex(skin.emissive);
  (realmRing.material as MeshBasicMaterial).color.setHex(ring);
  // Once the platform model is in place, only the disc and the edge ring follow the sector.
  if (!plates) return;
  const color = new Color();
  for (let i = 0; i < PLATE_COUNT; i++) {
    plates.setColorAt(i, color.setHex(i % 2 ? blendHexColors(skin.color, 0xffffff, 0.18) : skin.color));
  }
  // `setColorAt` creates this buffer on its first call; the flag uploads the new colours to the
  // GPU.
  if (plates.instanceColor) plates.instanceColor.needsUpdate = true;
  plates.material.emissive.setHex(skin.emissive);
  Object.assign(plates.material, {
    map: plating,
    emissiveIntensity: 0.14,
    metalness: Math.min(0.95, skin.metalness + 0.08),
    roughness: Math.max(0.16, skin.roughness - 0.06),
    needsUpdate: true,
  });
}

/** The textures of the plating and of its glowing seams, cached for each repeat count. */
function platingTextures(repeat: number) {
  const side = ops.getGraphicsQuality() === "low" ? 256 : 512;
  const { worldAnisotropy } = ops.getQualityPreset();
  return [
    cachedTexture(`__deckPlating${repeat}`, () => paintPlating(side, repeat, worldAnisotropy)),
    cachedTexture(`__deckGlow${repeat}`, () => paintSeamGlow(side / 2, repeat)),
  ] as const;
}

const frameScale = createFrameScale();
const tint = new Color();

/** Animates the plain deck's streaks and engine wake. */
export function updateFlightDeckEffects(now: number): void {
  const { flightStreaks, deckEngineWake } = stage;
  if (!flightStreaks || !deckEngineWake) return;
  const speed = (run.gameRunning ? 1.7 : 0.45) * frameScale(now);
  const mesh = flightStreaks as InstancedMesh;
  // The scratch object may still hold the last plate's rotation, which would turn every streak.
  dummy.rotation.set(0, 0, 0);
  for (const [i, streak] of streaks.entries()) {
    streak.z += streak.speed * speed;
    // A streak that has passed the deck starts again far ahead at a new x. Its height, length and
    // speed stay the same.
    if (streak.z > 18) {
      streak.z = -20 - 10 * random();
      streak.x = randomBetween(-16, 16);
    }
    dummy.position.set(streak.x, streak.y, streak.z);
    // The box is 1 long in z, so the scale is the streak's length.
    dummy.scale.set(1, 1, streak.length);
    dummy.updateMatrix();
    mesh.setMatrixAt(i, dummy.matrix);
    // Brightness swings between 0.3 and 1 of the streak's colour; x serves as the phase, so
    // streaks flicker at different moments.
    mesh.setColorAt(
      i,
      tint.setHex(streak.color).multiplyScalar(0.3 + 0.7 * Math.abs(Math.sin(0.004 * now + streak.x))),
    );
  }
  // `buildPlatformLines` uses the same object without setting its scale, so it has to be 1 again.
  dummy.scale.setScalar(1);
  mesh.instanceMatrix.needsUpdate = true;
  if (mesh.instanceColor) mesh.instanceColor.needsUpdate = true;
  for (const [k, plume] of deckEngineWake.children.entries()) {
    // Ranges from 0.82 to 1.18 and, through `k`, runs shifted from plume to plume. During a run it
    // also moves the opacity between about 0.21 and 0.23.
    const pulse = 1 + 0.18 * Math.sin(0.006 * now + k);
    plume.scale.z = pulse;
    ((plume as Mesh).material as MeshBasicMaterial).opacity = run.gameRunning ? 0.16 + 0.06 * pulse : 0.08;
  }
}

exposeToConsole({ applyDeckSurfaceSkin, updateFlightDeckEffects, addPlainDeck, rebuildFlightDeckFromAssets });
