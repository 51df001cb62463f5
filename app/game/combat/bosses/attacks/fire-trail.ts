/** Fire trail: pools of fire fall in a line toward the pilot's ship, and burn on. */

import type { EnemyRecord } from "../../../core/state/records";
import { stage } from "../../../core/state/stage";
import { randomBetween } from "../../../core/values/random";
import { type BossAttack, register } from "./kinds";
import {
  addMat,
  attackClock,
  banner,
  boom,
  DECK_Y,
  dispose,
  flatDist,
  G,
  hurtPlayer,
  type Mark,
  mark,
  normMat,
  outline,
} from "./kit";
import { dangerColor } from "./palette";

interface Pool {
  x: number;
  z: number;
  r: number;
  /** Milliseconds from the start until it shows. */
  appear: number;
  ring?: Mark;
  fire?: Mark;
  done: boolean;
}

interface FireTrail extends BossAttack {
  pools: Pool[];
  /** Milliseconds that a pool burns. */
  burn: number;
  /** Fire hurts again from then on, whichever pool it is. */
  nextHurt: number;
}

const RADIUS = 1;
const APART = 1.55;
/** Milliseconds from a pool's outline to its fire. */
const WARNING = 900;

function startTrail(boss: EnemyRecord): FireTrail {
  const from = boss.mesh.position;
  const ship = stage.player.position;
  const distance = flatDist(ship, from) || 1;
  const pools = Array.from({ length: boss.phase >= 3 ? 8 : 6 }, (_, i): Pool => {
    const way = ((i + 1) * APART) / distance;
    return {
      x: from.x + (ship.x - from.x) * way + randomBetween(-0.3, 0.3),
      z: from.z + (ship.z - from.z) * way + randomBetween(-0.3, 0.3),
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
    const t = attackClock.now - trail.t0 - pool.appear;
    if (t < 0) continue;
    pool.ring ??= outline(normMat(dangerColor("zone"), 0.9), pool.x, pool.z, RADIUS);
    if (t > WARNING + trail.burn) putOut(pool);
    else if (t > WARNING) burn(trail, pool);
  }
  return isOver;
}

function burn(trail: FireTrail, pool: Pool): void {
  const { x, z } = pool;
  if (!pool.fire) {
    pool.fire = mark(G.disc(), addMat(0xff6a1a, 0.55), x, z);
    boom({ x, y: DECK_Y + 0.2, z }, 0xff6a1a, 0.7);
  }
  pool.fire.material.opacity = 0.4 + 0.2 * Math.sin(0.03 * attackClock.now + x);
  if (flatDist(stage.player.position, pool) >= RADIUS || attackClock.now <= trail.nextHurt) return;
  trail.nextHurt = attackClock.now + 600;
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
