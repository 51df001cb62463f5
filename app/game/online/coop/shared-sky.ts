/**
 * The sky that a squad shares. One page makes the meteors and tells of them when they are finished; everybody tells what
 * they have hit and shot down. A report is never reported back.
 */

import { breakUp, Cluster } from "../../combat/meteors/meteor-kinds/cluster";
import { Shielded } from "../../combat/meteors/meteor-kinds/shielded";
import { shatter } from "../../combat/meteors/special-meteors";
import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { isRunGoing } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { run } from "../../core/state/run";
import { emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { removeAndRetire } from "../../engine/scene/disposal";
import { send } from "../rooms/online-client";
import { myId, squad } from "./squad";
import { copyMeteor, tellMeteor } from "./told-meteor";
import {
  type HitTold,
  type KillTold,
  type LossTold,
  type MeteorTold,
  rounded,
  takeMessages,
  type WorldEvent,
} from "./world-events";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** By this the whole squad knows it; one that nobody else has yet has none. */
    netId?: string;
    /** Its health as the squad knows it. */
    __lastHp?: number;
  }
}

/** Milliseconds between two reports. */
const REPORT_MS = 100;
/** A kill lower than this is no kill: the meteor was as good as down. */
const AIR = 0.6;
/** A copy that is lower than this lands by itself. */
const LANDING = 2;
const LEAST_HEALTH = 0.5;
const BAR_MS = 1400;
/** No sky holds so many: a page that tells of more means harm. */
const MOST_METEORS = 100;

let untold: WorldEvent[] = [];
let reportedAt = 0;
let made = 0;

/** Tells the squad with the next report. Alone there is nobody to tell. */
export function tellSquad(event: WorldEvent): void {
  if (ops.isInCompany()) untold.push(event);
}

/** One drawn frame: what has happened since the last report leaves. */
export function reportSky(now: number): void {
  if (now - reportedAt < REPORT_MS) return;
  reportedAt = now;
  if (!ops.isInCompany()) {
    untold = [];
    return;
  }
  const hasListeners = squad.me?.ready && squad.mates.some(({ ready }) => ready);
  for (const meteor of run.obstacles) {
    if (meteor.netId) tellWounds(meteor);
    else if (hasListeners && !ops.isSquadClient()) introduce(meteor);
  }
  for (const message of takeMessages(untold)) send(message);
}

function introduce(meteor: VirizaRecord): void {
  meteor.netId = myId().slice(-4) + (++made).toString(36);
  meteor.__lastHp = meteor.health;
  tellSquad(tellMeteor(meteor.netId, meteor));
}

function tellWounds(meteor: VirizaRecord): void {
  const { netId = "", __lastHp: known = meteor.health } = meteor;
  const damage = known - Math.max(0, meteor.health);
  if (damage > 0.01) tellSquad(["h", netId, rounded(damage)]);
  meteor.__lastHp = meteor.health;
}

// A guest's page makes no meteors of its own.
wrap("spawnObstacle", "coop", (next) => (now, wish) => {
  return wish?.isCopy || !ops.isSquadClient() ? next(now, wish) : undefined;
});

// The others hear of the end before they hear of its shards.
on(
  "meteorDestroyed",
  (meteor, ending) => {
    const { netId } = meteor;
    if (!netId || !ops.isInCompany()) return;
    tellWounds(meteor);
    if (ending === "shot" && meteor.mesh.position.y > AIR) tellSquad(["k", netId]);
    else if (!ops.isSquadClient()) tellSquad(["g", netId]);
  },
  { order: "first" },
);

const known = (id: string) => run.obstacles.find(({ netId }) => netId === id);

/** Another page has a new meteor. In a sky that stands still, also behind another tab, it would only hang there. */
export function hearMeteor(told: MeteorTold): void {
  if (!isRunGoing() || document.hidden || run.obstacles.length >= MOST_METEORS || known(told[1])) return;
  const meteor = copyMeteor(told);
  if (meteor) meteor.__lastHp = meteor.health;
}

export function hearHit([, id, damage]: HitTold): void {
  const meteor = known(id);
  if (!meteor) return;
  if (meteor.__mt instanceof Shielded) meteor.__mt.drop(); // somebody is through
  const left = Math.max(Math.min(LEAST_HEALTH, meteor.health), meteor.health - damage);
  // What this page has yet to tell stays untold.
  meteor.__lastHp = (meteor.__lastHp ?? meteor.health) - (meteor.health - left);
  meteor.health = left;
  ops.revealVirizaHealthBar(meteor, BAR_MS);
  updateVirizaHealthBar(meteor);
}

/** Shot down by a mate: it pays nobody here, but the wave has one less to wait for. */
export function hearKill([, id]: KillTold): void {
  const meteor = known(id);
  if (!meteor) return;
  vanish(meteor, 18, 0.8);
  if (!meteor.excludeWaveProgress) {
    run.waveKills++;
    run.waveVirizaAirKills++;
  }
  if (ops.isSquadClient()) return;
  // Its pieces are this page's to make.
  if (meteor.__mt instanceof Cluster) breakUp(meteor, meteor.mesh.position);
  if (meteor.specialVirizaType === "crystal") shatter(meteor.mesh.position, meteor);
}

export function hearLoss([, id]: LossTold): void {
  const meteor = known(id);
  if (meteor && ops.isSquadClient() && meteor.mesh.position.y >= LANDING) vanish(meteor, 8, 0.4);
}

function vanish(meteor: VirizaRecord, sparks: number, glow: number): void {
  const { position, userData } = meteor.mesh;
  const { trailColor } = userData.virizaVisual as VirizaVisual;
  removeAndRetire(meteor);
  run.obstacles = run.obstacles.filter((other) => other !== meteor);
  emitParticles(position, sparks, trailColor, true);
  emitGlowFlash(position, trailColor, glow, 14);
}
