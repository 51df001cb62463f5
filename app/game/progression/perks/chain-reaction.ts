/** Chain Reaction: meteors that are shot down burst, hurt those around them, and may set these off as well. */

import type { Vector3 } from "three";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { levelOf, shareOf } from "./perk-levels";

interface Blast {
  at: Vector3;
  damage: number;
  radius: number;
}

const MOST_WAITING = 24;
/** A long chain takes several steps. */
const MOST_IN_A_STEP = 4;
/** Whatever bursts below this height goes off on the deck. */
const LEAST_HEIGHT = 0.8;
const ORANGE = 0xffb03a;

let blasts: Blast[] = [];

export function forgetBlasts(): void {
  blasts = [];
}

on("meteorDestroyed", (meteor, ending) => {
  const level = levelOf("shockwave");
  if (ending !== "shot" || level === 0 || blasts.length >= MOST_WAITING) return;
  const at = meteor.mesh.position.clone();
  if (at.y <= LEAST_HEIGHT) return;
  blasts.push({ at, damage: meteor.maxHealth * (0.18 + shareOf("shockwave")), radius: 1.9 + 0.35 * level });
});

/** One step of the chain. */
export function runBlasts(): void {
  for (const { at, damage, radius } of blasts.splice(0, MOST_IN_A_STEP)) {
    emitEnergyRing(at, ORANGE, 0.45 * radius, 0.05);
    for (const meteor of run.obstacles) {
      if (meteor.health <= 0 || meteor.mesh.position.distanceTo(at) > radius) continue;
      ops.hurtViriza(meteor, ops.applyCombatDamage(meteor, damage, ORANGE, false).damage, ORANGE, 4, 1200);
    }
  }
}
