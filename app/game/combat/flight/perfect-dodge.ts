/** A hit dodged at the last moment: the charges come back, time slows down for a moment, and it pays. */

import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { runNow } from "../../core/loop/run-clock";
import { emit, on } from "../../core/moments";
import { before, ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { services } from "../../core/services";
import { earnCoins } from "../../core/state/earnings";
import { run, shakeCamera } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { emitGlowFlash, emitShockwave } from "../../engine/effects/emitters";
import { refillDash } from "./dash";
import { handling } from "./hull-handling";
import { startSlowMotion } from "./slow-motion";
import { threatAt } from "./threats";

/** Slow motion and coins come at most this often, so that chained dodges stay fast and farm nothing. */
const FULL_REWARD_GAP_MS = 2500;
/** A hit this much after the dash's own protection is still one that the dash has dodged. */
const LATE_HIT_MS = 30;
let dodges = 0;
/** The last dash was rewarded; each is once. */
let isRewarded = false;
let lastFullRewardAt = Number.NEGATIVE_INFINITY;

/** Perfect dodges since the page was opened. */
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

/** The present dash has dodged a hit. Gives the coins that it paid, 0 when it came too soon after the last one. */
export function rewardPerfectDodge(now: number): number {
  const coins = reward(now);
  emit("perfectDodge", coins);
  return coins;
}

function reward(now: number): number {
  refillDash();
  if (runNow() - lastFullRewardAt < FULL_REWARD_GAP_MS) return 0;
  lastFullRewardAt = runNow();
  startSlowMotion(now);

  const coins = 3 + Math.floor(run.levelIndex / 2);
  earnCoins(coins);
  services.virizaLive?.count("perfectDodges", 1);

  const { color } = ops.getCosmetic();
  emitGlowFlash(shipSeenAt(), color, 1.2, 20);
  emitShockwave(shipSeenAt(), color);
  shakeCamera(0.06);
  return coins;
}

exposeToConsole({ rewardPerfectDodge });
