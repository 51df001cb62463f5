/** A meteor in words, and from them the same one in a squad mate's sky: its place, size, health, speed, and what it is. */

import { addClassLook } from "../../combat/meteors/class-looks";
import { markFragment } from "../../combat/meteors/fragments";
import { CLUSTER_SHARD, METEOR_KINDS } from "../../combat/meteors/meteor-kinds/kinds.data";
import { paintMeteor } from "../../combat/meteors/meteor-look";
import { CRYSTAL_SHARD, SPECIAL_VIRIZA_TYPES } from "../../combat/meteors/special-meteors.data";
import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getHero } from "../../core/state/lookups";
import type { VirizaRecord } from "../../core/state/records";
import { gild } from "../../progression/events/event-meteors";
import { type MeteorTold, rounded } from "./world-events";

const GOLDEN = "golden";
/** The hit radius of a meteor of size 1. */
const REACH = 0.82 / 1.62;

export function tellMeteor(id: string, meteor: VirizaRecord): MeteorTold {
  const { x, y, z } = meteor.mesh.position;
  const marks = [meteor.specialVirizaType, meteor.__golden && GOLDEN].filter(Boolean).join("-");
  // A ship that slows all meteors of its sky slows them for everybody.
  const pace = meteor.isCopy ? 1 : (getHero().ability.slow ?? 1);
  return [
    "s",
    id,
    rounded(x),
    rounded(z),
    rounded(y),
    rounded(meteor.speed * pace),
    rounded(meteor.health),
    rounded(meteor.mesh.scale.x),
    Number(meteor.isBoss),
    rounded(meteor.drift),
    marks || 0,
  ];
}

export function copyMeteor(told: MeteorTold): VirizaRecord | undefined {
  const [, netId, x, z, y, speed, health, size, isBoss, drift, marks] = told;
  const meteor = ops.spawnObstacle(clock.now(), { kind: false, isCopy: true });
  if (!meteor) return undefined;
  const { mesh } = meteor;
  mesh.position.set(x, y, z);
  if (size) mesh.scale.setScalar(size);
  for (const mark of marks ? marks.split("-") : []) makeSpecial(meteor, mark);

  // The words hold what all this has made of it already.
  if (size) {
    mesh.scale.setScalar(size);
    meteor.radius = REACH * size;
  }
  Object.assign(meteor, { netId, health, maxHealth: health, drift, isBoss: Boolean(isBoss) });
  if (speed) meteor.speed = speed;
  updateVirizaHealthBar(meteor);
  return meteor;
}

function makeSpecial(meteor: VirizaRecord, mark: string): void {
  const row = [...METEOR_KINDS, ...SPECIAL_VIRIZA_TYPES].find(({ id }) => id === mark);
  if (row) {
    meteor.mesh.scale.divideScalar(row.scale); // it grows again as it turns special
    if (!services.virizaTypesV2?.apply(meteor, mark, { keepHealth: true })) ops.assignSpecialVirizaType(meteor, mark);
  } else if (mark === CLUSTER_SHARD.id) {
    markFragment(meteor, CLUSTER_SHARD);
    paintMeteor(meteor, CLUSTER_SHARD.color);
  } else if (mark === CRYSTAL_SHARD.id) {
    markFragment(meteor, CRYSTAL_SHARD);
    addClassLook(meteor, CRYSTAL_SHARD.color);
  } else if (mark === GOLDEN) gild(meteor);
}
