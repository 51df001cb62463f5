/** A boss that changes phase other than by a hit shows a surge. In its last phase it also calls two meteors. */

import { speak } from "../../core/browser/speak";
import { ops, wrap } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { randomBetween } from "../../core/values/random";
import { emitEnergyRing, emitGlowFlash } from "../../engine/effects/emitters";

// The phase is copied before `next` runs because `next` can change it on the same record, and a
// later reading would show no rise. A phase raised outside this call is already in the copy, so it
// causes no surge.
wrap("updateBossPhase", "boss-surge", (next) => (enemy, now) => {
  const { phase } = enemy;
  next(enemy, now);
  if (enemy.isBoss && enemy.phase > phase) surge(enemy, now);
});

function surge({ mesh, phase, color, bossProfile }: EnemyRecord, now: number): void {
  // The ring grows with the phase: 1.7 in phase 2, 1.95 in phase 3.
  emitEnergyRing(mesh.position, color, 1.2 + 0.25 * phase, 0.07);
  emitGlowFlash(mesh.position, color, 1.2, 24);
  speak(`${bossProfile?.name ?? "Boss"} phase ${phase}: shield surge and new attack pattern!`, 1800);
  if (phase === 3) for (const type of ["radioactive", "comet"]) callMeteor(type, now);
}

function callMeteor(type: string, now: number): void {
  const meteor = ops.spawnObstacle(now);
  // Without a meteor this type is skipped, and `surge` still tries the next.
  if (!meteor) return;
  meteor.mesh.position.set(randomBetween(-5.2, 5.2), randomBetween(7.8, 9.6), randomBetween(-5.2, 5.2));
  ops.assignSpecialVirizaType(meteor, type);
}
