/**
 * The perk Chain Reaction: meteors that are shot down explode and damage the ones nearby, which may then explode too.
 */

import type { Vector3 } from "three";
import { hurtViriza } from "../../combat/threats/hurt-meteor";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { perkFraction, perkLevel } from "./perk-levels";

interface Blast {
  at: Vector3;
  damage: number;
  radius: number;
}

const MAX_QUEUED = 24;
/** Spreads a long chain over several simulation steps. */
const MAX_PER_STEP = 4;
/** Meteors below this height are about to hit the deck and don't explode. */
const MIN_HEIGHT = 0.8;
const ORANGE = 0xffb03a;

let blasts: Blast[] = [];

export function clearBlasts(): void {
  blasts = [];
}

on("meteorDestroyed", (meteor, ending) => {
  const level = perkLevel("shockwave");
  if (ending !== "shot" || level === 0 || blasts.length >= MAX_QUEUED) return;
  const at = meteor.mesh.position.clone();
  if (at.y <= MIN_HEIGHT) return;
  blasts.push({ at, damage: meteor.maxHealth * (0.18 + perkFraction("shockwave")), radius: 1.9 + 0.35 * level });
});

export function stepBlasts(): void {
  for (const { at, damage, radius } of blasts.splice(0, MAX_PER_STEP)) {
    emitEnergyRing(at, ORANGE, 0.45 * radius, 0.05);
    for (const meteor of run.obstacles) {
      if (meteor.health <= 0 || meteor.mesh.position.distanceTo(at) > radius) continue;
      hurtViriza(meteor, ops.applyCombatDamage(meteor, damage, ORANGE, false).damage, ORANGE, 4, 1200);
    }
  }
}
