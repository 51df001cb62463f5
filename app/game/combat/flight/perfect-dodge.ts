/**
 * Rewards a dash that dodges a hit at the last moment: it restores the dash charges, starts slow motion and pays coins.
 */

import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { runNow } from "../../core/loop/run-clock";
import { emit, on } from "../../core/moments";
import { before, ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { services } from "../../core/services";
import { earnCoins } from "../../core/state/earnings";
import { run, shakeCamera } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { emitGlowFlash, emitShockwave } from "../../engine/effects/emitters";
import { refillDash } from "./dash";
import { handling } from "./hull-handling";
import { startSlowMotion } from "./slow-motion";
import { threatAt } from "./threat-prediction";

/** Minimum time between two full rewards, so that dodges in a row can't be used to farm coins. */
const FULL_REWARD_INTERVAL_MS = 2500;
/** A hit up to this long after the end of the dash's invulnerability still counts as dodged. */
const LATE_HIT_MS = 30;
let dodges = 0;
/** Whether the last dash has been rewarded already. */
let isRewarded = false;
let lastFullRewardAt = Number.NEGATIVE_INFINITY;

/** Number of perfect dodges since the page was opened. */
export function perfectDodges(): number {
  return dodges;
}

on("dashed", (now) => {
  isRewarded = false;
  if (threatAt(stage.player.position)) countPerfectDodge(now);
});

before("applyPlayerDamage", "perfect-dodge", () => {
  const now = clock.now();
  const isProtected = now < run.dashInvulnerableUntil;
  if (isProtected && now - run.lastDashTime <= handling().iframes + LATE_HIT_MS) countPerfectDodge(now);
});

function countPerfectDodge(now: number): void {
  if (!run.gameRunning || isRewarded) return;
  isRewarded = true;
  dodges++;
  rewardPerfectDodge(now);
}

/** Rewards the current dash. Returns the coins it paid: 0 if the last full reward was too recent. */
export function rewardPerfectDodge(now: number): number {
  const coins = reward(now);
  emit("perfectDodge", coins);
  return coins;
}

function reward(now: number): number {
  refillDash();
  if (runNow() - lastFullRewardAt < FULL_REWARD_INTERVAL_MS) return 0;
  lastFullRewardAt = runNow();
  startSlowMotion(now);

  const coins = 3 + Math.floor(run.levelIndex / 2);
  earnCoins(coins);
  services.virizaLive?.count("perfectDodges", 1);

  const { color } = ops.getCosmetic();
  emitGlowFlash(visibleShipPosition(), color, 1.2, 20);
  emitShockwave(visibleShipPosition(), color);
  shakeCamera(0.06);
  return coins;
}

exposeToConsole({ rewardPerfectDodge });
