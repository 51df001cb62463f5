/**
 * The meteors that a squad shares. The host spawns them and sends them to the clients. All pages send the damage that they
 * deal and the meteors that they shoot down.
 */

import { Shielded } from "../../combat/meteors/meteor-kinds/shielded";
import { shatter } from "../../combat/meteors/special-meteors";
import { revealVirizaHealthBar, updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { isCombatActive } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import type { HitEvent, KillEvent, RemoveEvent, SpawnEvent, WorldEvent } from "../../core/online-messages";
import { ops, wrap } from "../../core/operations";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { run } from "../../core/state/run";
import { emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { removeAndRetire } from "../../engine/scene/disposal";
import { send } from "../rooms/online-client";
import { spawnCopy, spawnEvent } from "./meteor-snapshot";
import { myId, squad } from "./squad";
import { rounded, takeMessages } from "./world-events";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** Its id in the squad. Missing until it has been sent. */
    netId?: string;
    /** Its health as last sent to the squad. */
    __lastHp?: number;
  }
}

const SEND_INTERVAL_MS = 100;
/** A meteor that is shot down lower than this counts as a strike on the deck, not as a kill. */
const MIN_KILL_HEIGHT = 0.6;
/** When the host reports a strike on the deck, copies that are lower than this hit the deck by themselves. */
const LANDING_HEIGHT = 2;
/** Hits by other pilots never destroy a meteor; that takes a kill event. */
const MIN_HEALTH = 0.5;
const HEALTH_BAR_MS = 1400;
/** More than any game has at a time. It protects the page from a host that sends too many. */
const MAX_METEORS = 100;

let queue: WorldEvent[] = [];
let sentAt = 0;
let lastNumber = 0;

/** Adds an event to the next message to the squad. Does nothing in a run alone. */
export function sendToSquad(event: WorldEvent): void {
  if (ops.isFlyingWithSquad()) queue.push(event);
}

/** Call it in each frame. Sends the collected events ten times a second. */
export function sendWorldEvents(now: number): void {
  if (now - sentAt < SEND_INTERVAL_MS) return;
  sentAt = now;
  if (!ops.isFlyingWithSquad()) {
    queue = [];
    return;
  }
  const isClient = ops.isSquadClient();
  for (const meteor of run.obstacles) {
    if (meteor.netId) queueDamage(meteor);
    else if (isClient)
      removeMeteor(meteor, 8, 0.4); // spawned before this page joined the squad's run
    // Sent even while the others are still in the lobby, because the service counts everybody's kills.
    else if (squad.me?.ready) queueSpawn(meteor);
  }
  for (const message of takeMessages(queue)) send(message);
}

/** Meteors are sent some moments after their spawn, when everything that changes new ones has done so. */
function queueSpawn(meteor: VirizaRecord): void {
  meteor.netId = myId().slice(-4) + (++lastNumber).toString(36);
  meteor.__lastHp = meteor.health;
  sendToSquad(spawnEvent(meteor.netId, meteor));
}

/** Sends the meteors again that the others may already know. Those who do ignore them. */
export function sendAllMeteors(): void {
  for (const meteor of run.obstacles) if (meteor.netId) sendToSquad(spawnEvent(meteor.netId, meteor));
}

/** Ids of meteors that are gone here. Another page may not know it yet, and send them again. */
let gone: string[] = [];
const MAX_GONE = 40;

function rememberGone(id: string): void {
  gone = [...gone, id].slice(-MAX_GONE);
}

function queueDamage(meteor: VirizaRecord): void {
  const { netId = "", __lastHp: lastHealth = meteor.health } = meteor;
  const damage = lastHealth - Math.max(0, meteor.health);
  if (damage > 0.01) sendToSquad(["h", netId, rounded(damage)]);
  meteor.__lastHp = meteor.health;
}

const meteorSector = { levelIndex: 0, waveIndex: 1 };

// All pages find the same pilot, so it doesn't matter which one is the host.
wrap("getMeteorSector", "coop", (next) => () => {
  if (!ops.isFlyingWithSquad()) return next();
  meteorSector.levelIndex = run.levelIndex;
  meteorSector.waveIndex = run.waveIndex;
  for (const { ready, sector, wave } of squad.mates) {
    if (!ready || !(sector > 0)) continue; // pages of older versions don't send their sector
    const difference = sector - 1 - meteorSector.levelIndex;
    if (difference > 0 || (difference === 0 && wave >= meteorSector.waveIndex)) continue;
    meteorSector.levelIndex = sector - 1;
    meteorSector.waveIndex = wave;
  }
  return meteorSector;
});

// Clients don't spawn meteors of their own.
wrap("spawnObstacle", "coop", (next) => (now, request) => {
  return request?.isCopy || !ops.isSquadClient() ? next(now, request) : undefined;
});

// This listener is the first one, so that the end of a meteor is sent before its fragments.
on(
  "meteorDestroyed",
  (meteor, ending) => {
    const { netId } = meteor;
    if (!netId || !ops.isFlyingWithSquad()) return;
    queueDamage(meteor);
    rememberGone(netId);
    if (ending === "shot" && meteor.mesh.position.y > MIN_KILL_HEIGHT) sendToSquad(["k", netId]);
    else if (!ops.isSquadClient()) sendToSquad(["g", netId]);
  },
  { order: "first" },
);

const findMeteor = (id: string) => run.obstacles.find(({ netId }) => netId === id);

export function receiveSpawn(event: SpawnEvent): void {
  // While the game is paused or hidden, meteors would pile up and then fall all at once.
  if (!isCombatActive() || document.hidden) return;
  if (run.obstacles.length >= MAX_METEORS || findMeteor(event[1]) || gone.includes(event[1])) return;
  const meteor = spawnCopy(event);
  if (meteor) meteor.__lastHp = meteor.health;
}

export function receiveHit([, id, damage]: HitEvent): void {
  const meteor = findMeteor(id);
  if (!meteor) return;
  if (meteor.__mt instanceof Shielded) meteor.__mt.drop(); // its shield is already broken on the other page
  const health = Math.max(Math.min(MIN_HEALTH, meteor.health), meteor.health - damage);
  // Lowered by the same amount, so that this damage isn't sent back, while this page's own unsent damage still is.
  meteor.__lastHp = (meteor.__lastHp ?? meteor.health) - (meteor.health - health);
  meteor.health = health;
  revealVirizaHealthBar(meteor, HEALTH_BAR_MS);
  updateVirizaHealthBar(meteor);
}

/** A teammate has shot the meteor down. This pilot earns nothing, but it counts for the wave. */
export function receiveKill([, id]: KillEvent): void {
  const meteor = findMeteor(id);
  if (!meteor) return;
  removeMeteor(meteor, 18, 0.8);
  if (!meteor.excludeWaveProgress) {
    run.waveKills++;
    run.waveVirizaAirKills++;
  }
  if (ops.isSquadClient()) return;
  // Fragments are new meteors, so only the host spawns them.
  meteor.__mt?.onShotDown();
  if (meteor.specialVirizaType === "crystal") shatter(meteor.mesh.position, meteor);
}

export function receiveRemoval([, id]: RemoveEvent): void {
  const meteor = findMeteor(id);
  if (meteor && ops.isSquadClient() && meteor.mesh.position.y >= LANDING_HEIGHT) removeMeteor(meteor, 8, 0.4);
}

function removeMeteor(meteor: VirizaRecord, particles: number, glow: number): void {
  const { position, userData } = meteor.mesh;
  const { trailColor } = userData.virizaVisual as VirizaVisual;
  if (meteor.netId) rememberGone(meteor.netId);
  removeAndRetire(meteor);
  run.obstacles = run.obstacles.filter((other) => other !== meteor);
  emitParticles(position, particles, trailColor, true);
  emitGlowFlash(position, trailColor, glow, 14);
}
