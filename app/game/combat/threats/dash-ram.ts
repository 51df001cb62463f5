/** A dash destroys small meteors and fragments in its way. Heavy hulls also break medium ones. */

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

/** A dash can ram for this long after its start. */
const RAM_MS = 320;
/** The largest radius of an ordinary meteor that any hull can break, and a heavy one. */
const SMALL = 0.62;
const MEDIUM = 0.95;
/** Extra horizontal distance at which a ram still hits, and the largest difference in height. */
const REACH = 0.25;
const HEIGHT = 1.6;
const GOLD = 0xffd27a;

let rams = 0;

/** The number of rams since the page was opened. */
export const ramCount = () => rams;

export function ramMeteors(now: number): void {
  if (now - run.lastDashTime > RAM_MS) return;
  const isHeavy = services.virizaFlight?.handling().cls === "Heavy";
  // Destroying a meteor replaces `run.obstacles`, so this loop keeps going over the old list.
  for (const meteor of run.obstacles) if (isInReach(meteor) && canBreak(meteor, isHeavy)) ram(meteor);
}

const isSmall = ({ _splitChild, specialVirizaType, radius }: VirizaRecord) =>
  Boolean(_splitChild) || (!specialVirizaType && radius <= SMALL);

function canBreak(meteor: VirizaRecord, isHeavy: boolean): boolean {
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
