/** Fire trail: pools of fire appear in a line from the boss toward the player's ship, and burn for a while. */

import type { EnemyRecord } from "../../../core/state/records";
import { stage } from "../../../core/state/stage";
import { randomBetween } from "../../../core/values/random";
import {
  addDangerCircle,
  addMarking,
  addMat,
  ageOf,
  attackClock,
  banner,
  boom,
  DECK_Y,
  dispose,
  type EffectMesh,
  flatDist,
  G,
  hurtPlayer,
  normMat,
} from "./kit";
import { dangerColor } from "./palette";
import { type BossAttack, register } from "./registry";

interface Pool {
  x: number;
  z: number;
  r: number;
  /** When its outline appears, in ms after the start. */
  appear: number;
  ring?: EffectMesh;
  fire?: EffectMesh;
  done: boolean;
}

interface FireTrail extends BossAttack {
  pools: Pool[];
  /** How long a pool burns, in ms. */
  burn: number;
  /** When fire can hurt the ship again, on the attack clock. All pools share this. */
  nextHurt: number;
}

const RADIUS = 1;
const SPACING = 1.55;
/** The time from a pool's outline to its fire. */
const WARNING_MS = 900;
/** Fire hurts the ship at most this often. */
const BURN_GAP_MS = 600;

function startTrail(boss: EnemyRecord): FireTrail {
  const from = boss.mesh.position;
  const ship = stage.player.position;
  const distance = flatDist(ship, from) || 1;
  const pools = Array.from({ length: boss.phase >= 3 ? 8 : 6 }, (_, i): Pool => {
    const share = ((i + 1) * SPACING) / distance;
    return {
      x: from.x + (ship.x - from.x) * share + randomBetween(-0.3, 0.3),
      z: from.z + (ship.z - from.z) * share + randomBetween(-0.3, 0.3),
      r: RADIUS,
      appear: 200 * i,
      done: false,
    };
  });
  banner("Warning", "Fire trail", "#ff6a2a", 1600);
  return { kind: "firetrail", boss, t0: attackClock.now, pools, burn: 5000, nextHurt: 0 };
}

function stepTrail(trail: FireTrail): boolean {
  let isOver = true;
  for (const pool of trail.pools) {
    if (pool.done) continue;
    isOver = false;
    const age = ageOf(trail) - pool.appear;
    if (age < 0) continue;
    pool.ring ??= addDangerCircle(normMat(dangerColor("zone"), 0.9), pool.x, pool.z, RADIUS);
    if (age > WARNING_MS + trail.burn) putOut(pool);
    else if (age > WARNING_MS) burn(trail, pool);
  }
  return isOver;
}

function burn(trail: FireTrail, pool: Pool): void {
  const { x, z } = pool;
  if (!pool.fire) {
    pool.fire = addMarking(G.disc(), addMat(0xff6a1a, 0.55), x, z);
    boom({ x, y: DECK_Y + 0.2, z }, 0xff6a1a, 0.7);
  }
  pool.fire.material.opacity = 0.4 + 0.2 * Math.sin(0.03 * attackClock.now + x);
  if (flatDist(stage.player.position, pool) >= RADIUS || attackClock.now <= trail.nextHurt) return;
  trail.nextHurt = attackClock.now + BURN_GAP_MS;
  hurtPlayer(7 + 2 * trail.boss.phase, "Burning deck! Step out of the fire.", trail.boss);
}

function putOut(pool: Pool): void {
  pool.done = true;
  if (pool.ring) dispose(pool.ring);
  if (pool.fire) dispose(pool.fire);
}

register<FireTrail>("firetrail", {
  start: startTrail,
  step: stepTrail,
  cleanup({ pools }) {
    for (const pool of pools) if (!pool.done) putOut(pool);
  },
});
