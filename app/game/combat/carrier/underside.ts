/** The carrier's underside: a ribbed belly, a ring of engines and a glowing keel. */
import {
  AdditiveBlending,
  ConeGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  Mesh,
  Object3D,
  PlaneGeometry,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
} from "three";
import { linearColor } from "../../core/scene/linear-colour";
import { random } from "../../core/values/random";
import { getGlowTexture } from "../../engine/effects/shared-materials";
import { type CarrierKit, glow, metal, sectorLight } from "./materials";
import { flatRings, instancesAround, latheShape } from "./round-shapes";

const FLAME = linearColor(0x7fe8ff);
/**
 * Nozzles, flames and glows are laid out from these values, and animate() works out the flame
 * positions again from the same two, so change them here rather than in one place of use.
 */
const ENGINES = { radius: 10.6, firstAngle: 0.2 };
/**
 * Shared by the first layout of the flames and by animate(), which overwrites it on each call. A
 * cone 2.6 high centred here reaches from -3.4 down to -6 at full scale.
 */
const FLAME_HEIGHT = -4.7;

export interface Underside {
  group: Group;
  /** Animates flames and glows; `t` is in seconds. */
  animate(t: number): void;
}

export function buildUnderside(kit: CarrierKit): Underside {
  const { segments, windowed } = kit;
  const belly = new Mesh(
    latheShape(
      segments,
      ...([
        [15.15, -1.3],
        [14.2, -1.75],
        [12.4, -2.35],
        [10, -2.9],
        [7.4, -3.35],
        [4.8, -3.7],
        [2.6, -3.9],
        [0, -3.95],
      ] as [number, number][]),
    ),
    metal(kit, 0x3a4350, 0.42, 0.7, windowed),
  );
  // Each pair lies close to the belly's profile, such as 14.25 at -1.72 beside the belly's 14.2 at
  // -1.75, so a new belly shape needs new pairs here and in the lines below.
  const ribs = new Mesh(
    flatRings(0.11, segments, [14.25, -1.72], [12.3, -2.36], [9.9, -2.9], [7.3, -3.36]),
    metal(kit, 0x2a313c, 0.3, 0.9),
  );
  const lines = new Mesh(flatRings(0.045, segments, [13.3, -2.08], [8.6, -3.16]), sectorLight(kit, { opacity: 0.9 }));

  const count = kit.low ? 6 : 10;
  const nozzles = instancesAround(
    { ...ENGINES, count, height: -3.05 },
    new CylinderGeometry(0.62, 0.85, 0.9, 24, 1, true),
    metal(kit, 0x232a35, 0.35, 0.9, { side: DoubleSide }),
  );
  // The half turn points the tip of the cone downwards.
  const flames = instancesAround(
    { ...ENGINES, count, height: FLAME_HEIGHT },
    new ConeGeometry(0.55, 2.6, 16, 1, true).rotateX(Math.PI),
    glow({ color: FLAME, opacity: 0.55 }),
  );
  // A plane faces +z by default; this quarter turn makes it face down.
  const glows = instancesAround(
    { ...ENGINES, count, height: -3.5 },
    new PlaneGeometry(2.4, 2.4).rotateX(Math.PI / 2),
    glow({ color: FLAME, opacity: 0.8, map: getGlowTexture() }),
  );

  // The last two angles keep just the lower half of the sphere.
  const keel = new Mesh(
    new SphereGeometry(1.7, 32, 12, 0, Math.PI * 2, Math.PI / 2, Math.PI / 2).translate(0, -3.9, 0),
    sectorLight(kit, { opacity: 0.85 }),
  );
  const keelGlow = new SpriteMaterial({
    map: getGlowTexture(),
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
  });
  kit.sectorMaterials.push(keelGlow);
  const keelLight = new Sprite(keelGlow);
  keelLight.position.y = -4.6;
  keelLight.scale.setScalar(7);

  const group = new Group();
  group.add(belly, ribs, lines, nozzles, flames, glows, keel, keelLight);
  // A scratch object that stays out of the scene: the loop borrows it to compose one matrix per
  // flame.
  const flame = new Object3D();
  return {
    group,
    animate(t) {
      for (let i = 0; i < count; i++) {
        const angle = ENGINES.firstAngle + (i / count) * Math.PI * 2;
        flame.position.set(Math.cos(angle) * ENGINES.radius, FLAME_HEIGHT, Math.sin(angle) * ENGINES.radius);
        // The sine part runs from 0.77 to 0.93 and random() adds flicker. The 0.9 * i shifts the
        // phase, so neighbours don't pulse in step.
        flame.scale.y = 0.85 + 0.08 * Math.sin(9 * t + 0.9 * i) + 0.05 * random();
        flame.updateMatrix();
        flames.setMatrixAt(i, flame.matrix);
      }
      // Without this flag three.js would not upload the changed matrices.
      flames.instanceMatrix.needsUpdate = true;
      flames.material.opacity = 0.45 + 0.06 * Math.sin(7 * t);
      keelGlow.opacity = 0.75 + 0.15 * Math.sin(1.6 * t);
    },
  };
}
