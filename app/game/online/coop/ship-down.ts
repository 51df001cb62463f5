/**
 * Downed ships. In a squad, a run isn't over when the hull breaks: the ship goes down until a teammate has stayed close to it
 * for a while, or until it has repaired itself. The run ends when the carrier is lost or all ships are down.
 */

import { html } from "lit-html";
import { setHudText } from "../../core/browser/page-elements";
import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { isPlaying, runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { isHullLost, run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { emitEnergyRing } from "../../engine/effects/emitters";
import { inRoom, isCampaignRun, roomToRejoin, send } from "../rooms/online-client";
import { sendLostCarrier } from "./shared-carrier";
import { isUp, squad } from "./squad";
import { showSquadBanner } from "./squad-banner";

/** How close a teammate has to stay, measured in the plane of the deck, and for how long. */
const REVIVE_RANGE = 2.8;
export const REVIVE_TIME = 3000;
const SELF_REPAIR_MS = 15_000;
/** The share of its hull that a ship has afterwards. */
const REVIVED_HULL = 0.45;
const SELF_REPAIRED_HULL = 0.3;
/** Nothing hits the ship while it is down, and for a moment afterwards. */
const DOWNED_GRACE_MS = 1e9;
const REVIVED_GRACE_MS = 2200;
/** A longer frame counts as one of this length. */
const MAX_FRAME_MS = 500;
const GREEN = 0x34d399;
const BANNER = "coopDown";

let downedAt = 0;
/** Shows the seconds until the ship has repaired itself. */
let seconds: HTMLElement | undefined;
/** The run ends now, even if a teammate could still help. */
let forceGameOver = false;

/** Teammates who have just lost the connection count as well, because they are often back in a moment. */
const hasHelp = () => squad.awaitsShip || squad.mates.some(isUp);

wrap("gameOver", "coop", (next) => (message) => {
  if (isHullLost() && !forceGameOver && isCampaignRun() && roomToRejoin() && hasHelp()) {
    enterDowned();
    return false;
  }
  const isSquadRun = inRoom() && isCampaignRun();
  if (isSquadRun) {
    sendLostCarrier();
    send({ type: "run-end", score: run.score });
  }
  if (run.isDown) leaveDowned();
  const isOver = next(message);
  if (isOver && isSquadRun) ops.openMenuPage("online"); // the squad gets ready for the next run there
  return isOver;
});

/** Ends the run, even if a teammate could still help. */
export function endRun(message: string): void {
  forceGameOver = true;
  const isOver = ops.gameOver(message);
  forceGameOver = false;
  if (!isOver && run.isDown) leaveDowned(); // a perk has saved the run
}

/** Without any hull, a won campaign or a finished race would count as a defeat. */
function repairForResult(): void {
  if (run.isDown) run.playerHealth = Math.ceil(SELF_REPAIRED_HULL * ops.getMaxHealth());
}

export function endRace(): void {
  repairForResult();
  endRun("Score race finished!");
}

on("campaignWon", repairForResult);

function enterDowned(): void {
  if (run.isDown) return;
  run.isDown = true;
  downedAt = runNow();
  run.playerHitGraceUntil = clock.now() + DOWNED_GRACE_MS;
  reportDowned();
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

/** For a revived ship, and at the end of the run. */
function leaveDowned(): void {
  run.isDown = false;
  run.playerHitGraceUntil = 0;
  reportDowned();
  ops.endBanner(BANNER);
}

/** Revives this ship. `by` is the teammate's name; without one, the ship has repaired itself. */
export function reviveSelf(by = ""): void {
  if (!run.isDown) return;
  leaveDowned();
  run.playerHealth = Math.ceil((by ? REVIVED_HULL : SELF_REPAIRED_HULL) * ops.getMaxHealth());
  run.playerHitGraceUntil = run.dashInvulnerableUntil = clock.now() + REVIVED_GRACE_MS;
  const { x, z } = stage.player.position;
  emitEnergyRing({ x, y: 0.2, z }, GREEN, 1.1, 0.07);
  if (by) showSquadBanner("Revived", `by ${by}`, "#34d399");
  else showSquadBanner("Emergency repair", "Back in the fight", "#34d399");
  ops.updateHud();
}

/** Call it in each frame. */
export function updateDowned(): void {
  correctRoom();
  if (!run.isDown) return;
  if (!run.gameRunning) {
    run.isDown = false; // the run was ended without `gameOver`
    return;
  }
  run.playerVelocity.set(0, 0, 0);
  run.playerHealth = 0;
  const left = downedAt + SELF_REPAIR_MS - runNow();
  setHudText(seconds, `${Math.max(0, Math.ceil(left / 1000))}s`);
  if (left <= 0) reviveSelf();
  // Without a connection (`squad.me` is missing), the teammates' state is unknown.
  else if (squad.me && !hasHelp()) endRun("The whole squad went down.");
}

/** If the room has it wrong, for example after a reconnect, the report is sent again after this time. */
const REPORT_AGAIN_MS = 1000;
let reportedAt = 0;

function reportDowned(): void {
  reportedAt = clock.now();
  send({ type: "downed", down: run.isDown });
}

function correctRoom(): void {
  const { me } = squad;
  if (me?.ready && me.downed !== run.isDown && clock.now() - reportedAt >= REPORT_AGAIN_MS) reportDowned();
}

/** How long this ship has stayed close to each downed teammate, in ms. */
export const reviveProgress = new Map<string, number>();

/** Call it in each frame for every teammate, with the position of their ship and the length of the frame. */
export function updateRevive(id: string, isDown: boolean, { x, z }: { x: number; z: number }, ms: number): void {
  const ship = stage.player.position;
  const isClose = Math.hypot(x - ship.x, z - ship.z) <= REVIVE_RANGE;
  if (!isDown || !isClose || run.isDown || !isPlaying() || !ops.isFlyingWithSquad()) {
    reviveProgress.delete(id);
    return;
  }
  const time = (reviveProgress.get(id) ?? 0) + Math.min(MAX_FRAME_MS, ms);
  reviveProgress.set(id, time);
  if (time < REVIVE_TIME) return;
  reviveProgress.delete(id);
  send({ type: "revive", target: id });
}

// A downed ship doesn't aim, shoot, use abilities or move. The layer "ship-down" is outside of "controls", where the pilot
// picks targets.
wrap("findPrimaryTarget", "ship-down", (next) => (now, excluded) => (run.isDown ? null : next(now, excluded)));
// Some callers bring their own target; none of them uses the returned shot. Shots with a `from` aren't the ship's own.
wrap("spawnProjectile", "ship-down", (next) => (target, weapon, ability, spread, now, from) => {
  return run.isDown && !from ? (undefined as never) : next(target, weapon, ability, spread, now, from);
});
wrap("updateShipPassiveAbilities", "coop", (next) => (now) => {
  if (!run.isDown) next(now);
});
wrap("updatePlayer", "coop", (next) => () => {
  if (!run.isDown) next();
});
