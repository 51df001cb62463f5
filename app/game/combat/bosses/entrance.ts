/** A boss announces itself: a warning and a light on the deck first, then the ship itself, with a blast. */

import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { flashBoss } from "../../engine/effects/combat-spectacle";
import { emitEnergyRing, emitShockwave } from "../../engine/effects/emitters";
import { emitCinematicExplosion } from "../../engine/effects/explosion";
import type { BossFight } from "./boss-fight";

/** Announces a new boss. Its name waits for the warning to end; one that is given another name has a word of its own. */
export function announceBoss(boss: EnemyRecord): void {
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

on("runFrame", () => {
  for (const boss of run.enemies) {
    const fight = boss.v32Boss;
    if (fight && !fight.isThere && !boss.arrivesAt) land(boss, fight);
  }
});

function land({ mesh, color, bossProfile }: EnemyRecord, fight: BossFight): void {
  fight.isThere = true;
  flashBoss(0.72, 420);
  emitCinematicExplosion(mesh.position, color, bossProfile?.secondary ?? 0xffcf4a, true);
  emitShockwave(mesh.position, color);
  shakeCamera(0.3);
}
