/** What events change about meteors, spawning and score. Meteors stay changed when the event is over. */

import { Group } from "three";
import { paintMeteor } from "../../combat/meteors/meteor-look";
import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { on } from "../../core/moments";
import { after, wrap } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { roundUp } from "../../core/values/math";
import { random } from "../../core/values/random";
import { attachGlowSprite } from "../../engine/effects/attached-glows";
import { drawInBatch } from "../../engine/effects/shot-batch";
import { payEventCoins } from "./event-coins";
import { isEventOn } from "./event-state";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** Pays bonus coins when shot down. */
    __golden?: boolean;
  }
}

const GOLDEN_CHANCE = 0.45;
const GOLD = 0xffc94a;
const GOLDEN_ROCK = { color: GOLD, base: 0xe0a92e, mix: 0, glow: 0.3 };

// The fields are changed on the meteor itself, once, right after it spawns. Only one event can be
// on at a time, so at most one of the three changes applies. Bosses and copies keep their values.
after("spawnObstacle", "events", (meteor) => {
  if (!meteor || meteor.isBoss || meteor.isCopy) return;
  if (isEventOn("ion")) meteor.speed *= 1.2;
  if (isEventOn("rain")) shrink(meteor);
  if (isEventOn("golden") && random() < GOLDEN_CHANCE) makeGolden(meteor);
});

function shrink(meteor: VirizaRecord): void {
  // Both fields get the same value, so the meteor starts with full health: 10 becomes 3.5 and is
  // rounded up to 4. The lower limit of 1 keeps it from spawning with no health.
  meteor.health = meteor.maxHealth = Math.max(1, roundUp(0.35 * meteor.maxHealth));
  meteor.speed *= 1.25;
  meteor.radius *= 0.7;
  meteor.mesh.scale.multiplyScalar(0.7);
  updateVirizaHealthBar(meteor);
}

export function makeGolden(meteor: VirizaRecord): void {
  meteor.__golden = true;
  // Special meteors keep their own colours, so that players still recognise them.
  if (!meteor.specialVirizaType) paintMeteor(meteor, GOLD, GOLDEN_ROCK);
  const light = new Group();
  // The glow becomes a child of the mesh and takes on its scale, so its size is divided by that
  // scale first. With radius 0.5 and scale 0.8, 2.4 * 0.6 / 0.8 = 1.8 ends up as 1.44 in the
  // world.
  attachGlowSprite(light, GOLD, 1.6, (2.4 * Math.max(0.6, meteor.radius)) / meteor.mesh.scale.x);
  meteor.mesh.add(light);
  drawInBatch(light);
}

on("meteorDestroyed", (meteor, ending) => {
  if (!meteor.__golden || ending !== "shot") return;
  // In sector 5, where `levelIndex` is 4, this pays 10 + 2 * 5 = 20 coins.
  payEventCoins(10 + 2 * (run.levelIndex + 1), meteor.mesh.position);
});

wrap("getMaxActiveVirizas", "events", (next) => () => next() + (isEventOn("rain") ? 6 : 0));
wrap("getVirizaSpawnInterval", "events", (next) => (level, modifier) => {
  return next(level, modifier) * (isEventOn("rain") ? 0.35 : 1);
});

// Returns a copy, so that the multiplier isn't written into the object of the inner layer, where
// repeated calls could add up. A missing multiplier counts as 1, and 1.2 becomes 1.8.
wrap("getShipSkillBonuses", "events", (next) => (heroId) => {
  const bonuses = next(heroId);
  return isEventOn("ion") ? { ...bonuses, scoreMultiplier: 1.5 * (bonuses.scoreMultiplier ?? 1) } : bonuses;
});
