/** A dash goes through what is already broken: pieces of meteors, and under a heavy hull whole ordinary ones. */

import { triggerHitStop } from "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getPlayerHitRadius } from "../../core/state/lookups";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { playPitchDrop } from "../../engine/audio/plain-sounds";
import { emitShockwave } from "../../engine/effects/emitters";
import { flash, sparks } from "../../engine/effects/flashes";

/** For so long after its start a dash rams, in ms. */
const RAM_MS = 320;
/** Radii up to which a plain meteor gives way, to any hull and to a heavy one. */
const SMALL = 0.62;
const MEDIUM = 0.95;
/** How far a ram reaches beyond the touch, across the deck and in height. */
const REACH = 0.25;
const HEIGHT = 1.6;
const GOLD = 0xffd27a;

let rams = 0;

/** Since the page was opened. */
export const ramCount = () => rams;

export function ramMeteors(now: number): void {
  if (now - run.lastDashTime > RAM_MS) return;
  const isHeavy = services.virizaFlight?.handling().cls === "Heavy";
  // Each ram replaces the list.
  for (const meteor of run.obstacles) if (isInReach(meteor) && givesWay(meteor, isHeavy)) ram(meteor);
}

const isSmall = ({ _splitChild, specialVirizaType, radius }: VirizaRecord) =>
  Boolean(_splitChild) || (!specialVirizaType && radius <= SMALL);

function givesWay(meteor: VirizaRecord, isHeavy: boolean): boolean {
  if (meteor.isBoss || meteor.carrierImpactResolved) return false;
  return isSmall(meteor) || (isHeavy && !meteor.specialVirizaType && meteor.radius <= MEDIUM);
}

function isInReach({ mesh: { position }, radius }: VirizaRecord): boolean {
  const ship = stage.player.position;
  const distance = Math.hypot(position.x - ship.x, position.z - ship.z);
  return distance <= radius + getPlayerHitRadius() + REACH && Math.abs(position.y - ship.y) <= HEIGHT;
}

function ram(meteor: VirizaRecord): void {
  rams++;
  const { position } = meteor.mesh;
  ops.destroyViriza(meteor, true);
  services.virizaLive?.count("rams", 1);

  triggerHitStop(45);
  emitShockwave(position, 0xffc94a);
  flash(position, GOLD, 2, 220);
  sparks(position, GOLD, 10, 6);
  playPitchDrop(220, 90, 0.14, 0.07);
  ops.showPop("ram", () => (isSmall(meteor) ? "RAM!" : "RAM! (heavy)"), 0, "#ffd27a");
}
