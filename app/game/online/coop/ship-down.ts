/**
 * In a squad a failed hull is not the end: the ship goes down, and comes back when a mate stays close to it, or by itself
 * after a while. The run is over with the carrier, or when nobody is left up.
 */

import { html } from "lit-html";
import { setHudText } from "../../core/browser/page-elements";
import { speak } from "../../core/browser/spoken";
import { clock } from "../../core/loop/clock";
import { isPlaying, runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { isHullLost, run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { fliesWithSquad, hear, inRoom, roomToKeep, send } from "../rooms/online-client";
import { showNews } from "./news";
import { tellLostCarrier } from "./shared-carrier";
import { isUp, squad } from "./squad";

/** How close a mate must stay, measured across the deck, and for how long. */
const REVIVE_RANGE = 2.8;
export const REVIVE_TIME = 3000;
const SELF_REPAIR_MS = 15_000;
/** Hull that a ship comes back with, as a share. */
const REVIVED_SHARE = 0.45;
const REPAIRED_SHARE = 0.3;
const SAFE_MS = 2200;
/** Until it is up again nothing hits it. */
const UNTOUCHABLE_MS = 1e9;
const LONGEST_FRAME_MS = 500;
const GREEN = 0x34d399;
const BANNER = "coopDown";

let downSince = 0;
let seconds: HTMLElement | undefined;
/** This end can't be warded off. */
let isForced = false;

/** Somebody is up, seen or not: a line that has just broken is often back in a moment. */
const hasHelp = () => squad.awaitsShip || squad.mates.some(isUp);

wrap("gameOver", "coop", (next) => (message) => {
  if (isHullLost() && !isForced && fliesWithSquad() && roomToKeep() && hasHelp()) {
    goDown();
    return false;
  }
  const isSquads = inRoom() && fliesWithSquad();
  if (isSquads) {
    tellLostCarrier();
    send({ type: "run-end", score: run.score });
  }
  if (run.isDown) rise();
  const isOver = next(message);
  if (isOver && isSquads) ops.openMenuPage("online"); // there the others get ready again
  return isOver;
});

/** Ends the run, whoever is still up. */
export function endRun(message: string): void {
  isForced = true;
  const isOver = ops.gameOver(message);
  isForced = false;
  if (!isOver && run.isDown) rise(); // a second wind
}

/** An end that is no defeat is none for a ship that is down either. */
function mendForEnd(): void {
  if (run.isDown) run.playerHealth = Math.ceil(REPAIRED_SHARE * ops.getMaxHealth());
}

export function endRace(): void {
  mendForEnd();
  endRun("Score race finished!");
}

on("campaignWon", mendForEnd);

function goDown(): void {
  if (run.isDown) return;
  run.isDown = true;
  downSince = runNow();
  run.playerHitGraceUntil = clock.now() + UNTOUCHABLE_MS;
  send({ type: "downed", down: true });
  seconds = document.createElement("b");
  const text = "A teammate can revive you by staying close";
  speak(`Ship down. ${text}.`, 3000);
  ops.showBanner({
    id: BANNER,
    about: "danger",
    title: "SHIP DOWN",
    text,
    foot: html`<span class="banner-text">Emergency repair in ${seconds}</span>`,
    color: "var(--danger)",
    ms: Number.POSITIVE_INFINITY,
    isTrue: () => run.isDown,
  });
  ops.updateHud();
}

/** The ship is up, or out: either way it is no longer down. */
function rise(): void {
  run.isDown = false;
  run.playerHitGraceUntil = 0;
  send({ type: "downed", down: false });
  ops.endBanner(BANNER);
}

/** Brings the ship back; without a name it has repaired itself. */
export function revive(by = ""): void {
  if (!run.isDown) return;
  rise();
  run.playerHealth = Math.ceil((by ? REVIVED_SHARE : REPAIRED_SHARE) * ops.getMaxHealth());
  run.playerHitGraceUntil = run.dashInvulnerableUntil = clock.now() + SAFE_MS;
  const { x, z } = stage.player.position;
  emitEnergyRing({ x, y: 0.2, z }, GREEN, 1.1, 0.07);
  if (by) showNews("Revived", `by ${by}`, "#34d399");
  else showNews("Emergency repair", "Back in the fight", "#34d399");
  ops.updateHud();
}

/** One drawn frame of a ship that is down. */
export function waitForHelp(): void {
  if (!run.isDown) return;
  if (!run.gameRunning) {
    run.isDown = false; // the run was stopped from outside
    return;
  }
  run.playerVelocity.set(0, 0, 0);
  run.playerHealth = 0;
  const left = downSince + SELF_REPAIR_MS - runNow();
  setHudText(seconds, `${Math.max(0, Math.ceil(left / 1000))}s`);
  if (left <= 0) revive();
  // While the line is broken nobody knows how the others are.
  else if (squad.me && !hasHelp()) endRun("The whole squad went down.");
}

// To the room a ship that is back on the line is up.
hear("joined", () => {
  if (run.isDown) send({ type: "downed", down: true });
});

/** Milliseconds that this ship has stayed close to each mate who is down. */
export const reviving = new Map<string, number>();

/** One drawn frame beside a mate's ship at a place. */
export function helpMate(id: string, isDown: boolean, { x, z }: { x: number; z: number }, ms: number): void {
  const ship = stage.player.position;
  const isClose = Math.hypot(x - ship.x, z - ship.z) <= REVIVE_RANGE;
  if (!isDown || !isClose || run.isDown || !isPlaying() || !ops.isInCompany()) {
    reviving.delete(id);
    return;
  }
  const time = (reviving.get(id) ?? 0) + Math.min(LONGEST_FRAME_MS, ms);
  reviving.set(id, time);
  if (time < REVIVE_TIME) return;
  reviving.delete(id);
  send({ type: "revive", target: id });
}

// A ship that is down does nothing. Further out than the pilot's own choice of a target.
wrap("findPrimaryTarget", "ship-down", (next) => (now, excluded) => (run.isDown ? null : next(now, excluded)));
// Nor does its gun fire for those who bring a target of their own. None of them looks at the shot.
wrap("spawnProjectile", "ship-down", (next) => (target, weapon, ability, spread, now, from) => {
  return run.isDown && !from ? (undefined as never) : next(target, weapon, ability, spread, now, from);
});
wrap("updateShipPassiveAbilities", "coop", (next) => (now) => {
  if (!run.isDown) next(now);
});
wrap("updatePlayer", "coop", (next) => () => {
  if (!run.isDown) next();
});
