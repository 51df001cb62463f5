/** Turns the host's meteors into spawn events, and spawns copies of them on the clients. */

import { addClassLook } from "../../combat/meteors/class-looks";
import { markFragment } from "../../combat/meteors/fragments";
import { CLUSTER_SHARD, METEOR_KINDS } from "../../combat/meteors/meteor-kinds/kinds.data";
import { paintMeteor } from "../../combat/meteors/meteor-look";
import { CRYSTAL_SHARD, SPECIAL_VIRIZA_TYPES } from "../../combat/meteors/special-meteors.data";
import { fallSpeed } from "../../combat/threats/fall-speed";
import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { clock } from "../../core/loop/clock";
import type { SpawnEvent } from "../../core/online-messages";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import type { VirizaRecord } from "../../core/state/records";
import { makeGolden } from "../../progression/events/event-meteors";
import { rounded } from "./world-events";

/**
 * Travels among the traits like a type's id, and `addTrait` looks for the same word.
 */
const GOLDEN = "golden";
/** The hit radius of a meteor of size 1. */
const UNIT_RADIUS = 0.82 / 1.62;

/**
 * The fields go by position, with height after z, and `spawnCopy` must unpack them in the same
 * order. Traits are joined by dashes, so an id with a dash of its own would be split apart there.
 * A meteor without traits sends 0.
 */
export function spawnEvent(id: string, meteor: VirizaRecord): SpawnEvent {
  const { x, y, z } = meteor.mesh.position;
  const traits = [meteor.specialVirizaType, meteor.__golden && GOLDEN].filter(Boolean).join("-");
  return [
    "s",
    id,
    rounded(x),
    rounded(z),
    rounded(y),
    rounded(fallSpeed(meteor)),
    rounded(meteor.health),
    rounded(meteor.mesh.scale.x),
    Number(meteor.isBoss),
    rounded(meteor.drift),
    traits || 0,
  ];
}

/**
 * Gives undefined if no obstacle could be spawned.
 */
export function spawnCopy(event: SpawnEvent): VirizaRecord | undefined {
  const [, netId, x, z, y, speed, health, size, isBoss, drift, traits] = event;
  const meteor = ops.spawnObstacle(clock.now(), { kind: false, isCopy: true });
  if (!meteor) return undefined;
  const { mesh } = meteor;
  mesh.position.set(x, y, z);
  // Set before the traits, because they scale the mesh relative to its size.
  if (size) mesh.scale.setScalar(size);
  for (const trait of traits ? traits.split("-") : []) addTrait(meteor, trait);

  // The traits have changed size, health and speed, but the event's values already include that.
  if (size) {
    mesh.scale.setScalar(size);
    // Size 1.62 gives a radius of 0.82.
    meteor.radius = UNIT_RADIUS * size;
  }
  // Has to follow the traits, or they could overwrite these values. The maximum is the health
  // sent, so the copy starts with full health.
  Object.assign(meteor, { netId, health, maxHealth: health, drift, isBoss: Boolean(isBoss) });
  // A speed of 0 keeps the one that the copy already has.
  if (speed) meteor.speed = speed;
  updateVirizaHealthBar(meteor);
  return meteor;
}

/**
 * Looks in the tables of kinds first, then tries the shards and gold. An unknown trait changes
 * nothing.
 */
function addTrait(meteor: VirizaRecord, trait: string): void {
  const row = [...METEOR_KINDS, ...SPECIAL_VIRIZA_TYPES].find(({ id }) => id === trait);
  if (row) {
    meteor.mesh.scale.divideScalar(row.scale); // the trait scales it up again
    // The older assignment steps in when the service is absent or doesn't apply the trait.
    if (!services.virizaTypesV2?.apply(meteor, trait, { keepHealth: true })) ops.assignSpecialVirizaType(meteor, trait);
  } else if (trait === CLUSTER_SHARD.id) {
    markFragment(meteor, CLUSTER_SHARD);
    paintMeteor(meteor, CLUSTER_SHARD.color);
  } else if (trait === CRYSTAL_SHARD.id) {
    markFragment(meteor, CRYSTAL_SHARD);
    addClassLook(meteor, CRYSTAL_SHARD.color);
  } else if (trait === GOLDEN) makeGolden(meteor);
}
