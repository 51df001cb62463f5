/** Shows a boss's phase: its hull changes colour, and from phase 2 on it trails smoke and fire. */
import type { Group, Mesh } from "three";
import { on } from "../../core/moments";
import { services } from "../../core/services";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { randomBetween } from "../../core/values/random";
import type { PuffRequest } from "../../engine/effects/particle-pool";
import { emitPuff } from "../../engine/effects/particles";
import { setCrownColour } from "./boss-lights";

const PHASE_2_COLOUR = 0xff8a1a;
const PHASE_3_COLOUR = 0xff2f14;
/** Steps between two puffs of smoke, by phase. */
const PUFF_GAP = [0, 0, 9, 4];

/** Applies the colours of a boss's current phase. */
export function showPhase({ mesh, phase, v32Boss }: EnemyRecord): void {
  const color = phase === 3 ? PHASE_3_COLOUR : PHASE_2_COLOUR;
  const hull = mesh.userData.hull as Group;
  // Hulls of the same colour share their materials, so they are taken from a temporary hull in the new colour.
  const sample = services.virizaHdShips?.createHostile(mesh.userData.hdHull, 2, color);
  for (const [i, part] of hull.children.entries()) {
    const samplePart = sample?.children[i] as Mesh | undefined;
    if (samplePart) (part as Mesh).material = samplePart.material;
  }
  if (v32Boss) setCrownColour(v32Boss.lights, color);
}

const fire: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.02, growth: 0.012, life: 26, additive: true, opacity: 0.75 };
const smoke: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.022, growth: 0.03, life: 64, opacity: 0.42, color: 0x15110f };
let stepsSincePuff = 0;

on("runFrame", (_now, frameScale) => {
  const boss = run.enemies.find(({ isBoss, phase }) => isBoss && phase > 1);
  if (!boss) return;
  stepsSincePuff += frameScale;
  if (stepsSincePuff < (PUFF_GAP[boss.phase] as number)) return;
  stepsSincePuff = 0;
  const { x, y, z } = boss.mesh.position;
  fire.x = smoke.x = x + randomBetween(-0.8, 0.8);
  fire.y = smoke.y = y + randomBetween(0.3, 0.5);
  fire.z = smoke.z = z + randomBetween(-0.8, 0.8);
  fire.size = randomBetween(0.16, 0.32);
  fire.color = boss.phase === 3 ? 0xff7a1a : 0xffb347;
  smoke.size = randomBetween(0.3, 0.55);
  emitPuff(smoke);
  emitPuff(fire);
});
