/** What a boss does when its wounds drive it into the next phase: it calls its shield drones, or it rages. */
import { ops } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { hitStop } from "../../engine/effects/heavy-blows";
import { attackState } from "./attack-state";
import { attackClock } from "./attacks/kit";
import { SHIELDED, shieldActive, spawnShieldDrones } from "./shield-drones";

/** The first sector whose boss has drones, counted from 1. */
const DRONES_FROM = 4;
/** Milliseconds to the next attack at most. */
const SOON = 2200;

export function onPhase(boss: EnemyRecord, phase: number): void {
  const state = attackState(boss);
  const name = boss.bossProfile?.name ?? "Boss";
  hitStop(140);
  shakeCamera(0.3);
  if (phase >= 3) {
    state.enraged = true;
    tell(`${name} - phase 3`, "Enraged", "Final phase: weak points are exposed.", "#ff4a4a", 2200);
  } else if (run.levelIndex + 1 >= DRONES_FROM) {
    spawnShieldDrones(boss);
    tell(`${name} - phase 2`, "Shield drones deployed", SHIELDED, "#5ad1ff", 2400, () => shieldActive(boss));
  } else tell(name, `Phase ${phase}`, "Shield phase: survive the telegraphed burst.", "#ffb03a", 1800);
  state.next = Math.min(state.next, attackClock.now + SOON);
}

function tell(kicker: string, title: string, text: string, color: string, ms: number, isTrue?: () => boolean): void {
  ops.showBanner({ id: "b2Banner", about: "boss", kicker, title, text, color, ms, isTrue });
}
