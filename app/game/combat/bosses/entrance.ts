/** A boss's entrance: banners and lights on the deck first, then an explosion of light when the ship arrives. */

import { triggerHitStop } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { playPitchDrop } from "../../engine/audio/plain-sounds";
import { flashBoss } from "../../engine/effects/combat-feedback";
import { emitEnergyRing, emitShockwave } from "../../engine/effects/emitters";
import { emitCinematicExplosion } from "../../engine/effects/explosion";
import type { BossFight } from "./boss-fight";

/** The boss's name is shown after the warning. Signature bosses change their name and have their own banner for it. */
export function showArrivalBanners(boss: EnemyRecord): void {
  const { mesh, color } = boss;
  const name = boss.bossProfile?.name ?? "Sector Boss";
  ops.showBossBanner(name, "Phase 1: armor scan online — aim for glowing weak points.", {
    id: "virizaBossScan",
    isTrue: () => run.enemies.includes(boss) && boss.phase === 1 && boss.bossProfile?.name === name,
  });
  ops.showBossBanner("BOSS WAVE INCOMING", "Prepare your shields and choose your target.", {
    color: "#ff7a1a",
    ms: 1900,
  });
  const { x, z } = mesh.position;
  for (const radius of [0.5, 0.9, 1.4]) emitEnergyRing({ x, y: 0.25, z }, color, radius, 0.05);
}

/** The time between the darkness and the boss's jump to the deck. */
const DARKNESS_MS = 1200;

/** The campaign's last boss keeps the player waiting: the deck darkens at once, and the boss arrives later than others. */
export function comeOutOfTheDark(boss: EnemyRecord): void {
  if (!boss.v32Boss) return;
  boss.v32Boss.comesFromDark = true;
  boss.arrivesAt += DARKNESS_MS;
  boss.nextShotAt += DARKNESS_MS;
}

on("runFrame", () => {
  for (const boss of run.enemies) {
    const fight = boss.v32Boss;
    if (fight && !fight.hasEntered && !boss.arrivesAt) enter(boss, fight);
  }
});

function enter({ mesh, color, bossProfile }: EnemyRecord, fight: BossFight): void {
  fight.hasEntered = true;
  flashBoss(0.72, 420);
  emitCinematicExplosion(mesh.position, color, bossProfile?.secondary ?? 0xffcf4a, true);
  emitShockwave(mesh.position, color);
  shakeCamera(0.3);
  if (!fight.comesFromDark) return;
  const { x, z } = mesh.position;
  for (const radius of [0.8, 1.6, 2.6]) emitEnergyRing({ x, y: 0.25, z }, 0xdfe9f2, radius, 0.16);
  triggerHitStop(180, true);
  playPitchDrop(110, 28, 1.6, 0.2, "sine");
}
