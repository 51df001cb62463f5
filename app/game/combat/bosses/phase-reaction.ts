/** What a boss does when a new phase begins: it launches shield drones in phase 2 and becomes enraged in phase 3. */
import { ops } from "../../core/operations";
import type { EnemyRecord } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { hitStop } from "../../engine/effects/heavy-impacts";
import { attackState } from "./attack-state";
import { attackClock } from "./attacks/kit";
import { SHIELDED, shieldActive, spawnShieldDrones } from "./shield-drones";

/** Bosses have shield drones from this sector on, counted from 1. */
const FIRST_DRONE_SECTOR = 4;
/** The next attack comes after this long at most. */
const MAX_ATTACK_DELAY_MS = 2200;

export function reactToPhase(boss: EnemyRecord, phase: number): void {
  const state = attackState(boss);
  const name = boss.bossProfile?.name ?? "Boss";
  hitStop(140);
  shakeCamera(0.3);
  if (phase >= 3) {
    state.enraged = true;
    showPhaseBanner(`${name} - phase 3`, "Enraged", "Final phase: weak points are exposed.", "#ff4a4a", 2200);
  } else if (run.levelIndex + 1 >= FIRST_DRONE_SECTOR) {
    spawnShieldDrones(boss);
    showPhaseBanner(`${name} - phase 2`, "Shield drones deployed", SHIELDED, "#5ad1ff", 2400, () => shieldActive(boss));
  } else showPhaseBanner(name, `Phase ${phase}`, "Shield phase: survive the telegraphed burst.", "#ffb03a", 1800);
  state.next = Math.min(state.next, attackClock.now + MAX_ATTACK_DELAY_MS);
}

function showPhaseBanner(
  kicker: string,
  title: string,
  text: string,
  color: string,
  ms: number,
  isTrue?: () => boolean,
): void {
  ops.showBanner({ id: "b2Banner", about: "boss", kicker, title, text, color, ms, isTrue });
}
