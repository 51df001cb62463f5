/** How a falling meteor looks: the tumbling rock, and the embers and smoke that it leaves behind. */
import { Group, Mesh } from "three";
import { clock } from "../core/clock";
import { define } from "../core/operations";
import { random, randomBetween, randomOf } from "../core/random";
import type { VirizaRecord, VirizaVisual } from "../core/records";
import { ONLINE_VIRIZA_SKINS } from "../core/tables";
import { emitPuff } from "../effects/particles";
import { keepAlive } from "../scene/shared-marks";
import { createRockMaterial } from "./rock-material";
import { createRockGeometry } from "./rock-shape";

declare module "../core/operations" {
  interface Operations {
    /** The look of a meteor, with its `virizaVisual`. */
    createObstacleMesh(type: "viriza", color: number): Group;
    /** One step of a meteor's looks. */
    updateVirizaVisuals(item: VirizaRecord, now?: number): void;
  }
}

/** Milliseconds between two embers of one meteor. */
const EMBER_MS = 155;

/**
 * Three shapes are built once, when the module loads, and shared by the meteors. A change made to
 * one in place would show on every rock that uses it.
 */
const rocks = [3, 11, 27].map((seed) => keepAlive(createRockGeometry(seed)));
/**
 * A skin shares its one material in the same way; its tail colour becomes the heat of the rock.
 */
const skins = ONLINE_VIRIZA_SKINS.map((skin) => ({ skin, material: createRockMaterial(skin.tint, skin.tail) }));

define("createObstacleMesh", (_type, color) => {
  const { skin, material } = randomOf(skins);
  const rock = new Mesh(randomOf(rocks), material);
  // Gives a size from 0.429 to 0.561; the height is then stretched or pressed by 0.85 to 1.2.
  // Scale and tumble belong to the rock, so the group around it starts out unscaled and unturned.
  const size = 0.55 * randomBetween(0.78, 1.02);
  rock.scale.set(size, size * randomBetween(0.85, 1.2), size);
  rock.rotation.set(random() * Math.PI, random() * Math.PI, random() * Math.PI);
  rock.castShadow = true;

  const group = new Group().add(rock);
  // The passed colour counts only if the skin has neither tail nor glow. With `||`, a colour of 0,
  // black, is passed over as well.
  const visual: VirizaVisual = {
    rock,
    skin,
    trailColor: skin.tail || skin.glow || color,
    secondaryColor: skin.secondary,
    phase: random() * Math.PI * 2,
  };
  group.userData.virizaVisual = visual;
  return group;
});

define("updateVirizaVisuals", (item, now = clock.now()) => {
  const visual = item.mesh.userData.virizaVisual as VirizaVisual | undefined;
  // A meteor that has left no ember yet counts from time 0. The wait restarts at the step that
  // emits, not at the exact due time: with steps of 16 ms, embers come 160 ms apart.
  if (!visual || now - (item.lastVisualSparkAt ?? 0) < EMBER_MS) return;
  item.lastVisualSparkAt = now;
  leaveEmber(item, visual);
});

/**
 * These two records are overwritten for each ember and smoke puff of every meteor, which spares
 * new objects in a frequent step. Fields that leaveEmber does not write, such as the smoke's life
 * of 46, stay as they are here.
 */
const ember = { x: 0, y: 0, z: 0, vx: 0, vy: 0, vz: 0, size: 0, life: 0, color: 0, additive: true };
const smoke = { x: 0, y: 0, z: 0, vy: 0.006, size: 0, growth: 0.035, life: 46, color: 0x1c1714, opacity: 0.34 };

/**
 * Both puffs share x and z, so the smoke hangs right over its ember. Heights count in radii above
 * the meteor, which is behind it as it falls: at radius 0.5 the ember starts 0.15 to 0.7 up, the
 * smoke 1.2 to 1.7.
 */
function leaveEmber({ mesh: { position }, radius }: VirizaRecord, { secondaryColor }: VirizaVisual): void {
  ember.x = smoke.x = position.x + randomBetween(-0.4, 0.4) * radius;
  ember.y = position.y + randomBetween(0.3, 1.4) * radius;
  ember.z = smoke.z = position.z + randomBetween(-0.4, 0.4) * radius;
  ember.vx = randomBetween(-0.012, 0.012);
  ember.vy = randomBetween(0.01, 0.04);
  ember.vz = randomBetween(-0.012, 0.012);
  ember.size = randomBetween(0.03, 0.06);
  ember.life = randomBetween(20, 42);
  ember.color = secondaryColor;
  emitPuff(ember);
  smoke.y = position.y + randomBetween(2.4, 3.4) * radius;
  smoke.size = radius * randomBetween(0.2, 0.34);
  emitPuff(smoke);
}
