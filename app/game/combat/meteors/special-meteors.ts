/** Some meteors belong to a class: iron, crystal, gold, radioactive or comet. It changes their stats and rewards. */

import type { Vector3Like } from "three";
import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { after, define, ops } from "../../core/operations";
import { services } from "../../core/services";
import { earnCoins } from "../../core/state/earnings";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { roundUp } from "../../core/values/math";
import { random, randomBetween, randomByWeight } from "../../core/values/random";
import { coinsFrom } from "../threats/coin-drops";
import { revealVirizaHealthBar } from "../threats/health-bar";
import { addClassLook } from "./class-looks";
import { spawnFragment } from "./fragments";
import type { SpecialVirizaProfile } from "./meteor-spawn";
import { leaveResidue } from "./residue";
import { CRYSTAL_SHARD, type MeteorClass, SPECIAL_VIRIZA_TYPES } from "./special-meteors.data";

/**
 * Gives new meteors a class after spawnObstacle, and settles what the class is worth on
 * meteorDestroyed. The two halves meet in specialVirizaProfile, the data row kept on the meteor's
 * record. Assigning multiplies the stats already there, so a second pass would compound them; the
 * check of specialVirizaType prevents that. Shards skip this step and get their stats in shatter.
 */
declare module "../../core/operations" {
  interface Operations {
    /** Gives a meteor a class, a random one by default. Does nothing if the meteor is already special. */
    assignSpecialVirizaType(item: VirizaRecord, forcedType?: string): void;
  }
}

after("spawnObstacle", "special-meteors", (meteor, _now, { kind } = {}) => {
  // Without the balance service the chance is 0, and no random number is below that.
  const chance = services.VirizaBalanceV105?.specialVirizaChanceFor(ops.getMeteorSector().levelIndex + 1) ?? 0;
  if (meteor && !run.tutorialMode && kind !== false && random() < chance) ops.assignSpecialVirizaType(meteor);
});

define("assignSpecialVirizaType", (meteor, forcedType = "") => {
  if (meteor.isBoss || meteor.specialVirizaType) return;
  // An empty or unknown id falls through to the weighted draw. The weights add up to 63, so gold,
  // with 10, has a share of about 16 %.
  const row = SPECIAL_VIRIZA_TYPES.find(({ id }) => id === forcedType) ?? randomByWeight(SPECIAL_VIRIZA_TYPES);
  meteor.specialVirizaType = row.id;
  meteor.specialVirizaProfile = row;
  // A new meteor's health and speed are calculated again later, by the difficulty curve and from this profile.
  meteor.maxHealth = Math.max(1, roundUp(meteor.maxHealth * row.hp));
  // Uses the new maxHealth as its upper limit, so it must come second. An iron meteor with 20 of
  // 20 health gets 47 of 47.
  meteor.health = Math.min(meteor.maxHealth, Math.max(1, roundUp(meteor.health * row.hp)));
  meteor.speed *= row.speed;
  meteor.radius *= row.scale;
  meteor.mesh.scale.multiplyScalar(row.scale);
  revealVirizaHealthBar(meteor, 1200);
  addClassLook(meteor, row.color);
});

on("meteorDestroyed", (meteor, ending) => {
  // The class fields are partial because a profile such as CRYSTAL_SHARD lacks them. Without the
  // splits flag, it can't shatter again.
  const profile = meteor.specialVirizaProfile as (SpecialVirizaProfile & Partial<MeteorClass>) | undefined;
  if (!profile) return;
  const { position } = meteor.mesh;
  if (ending === "shot" && !meteor.carrierImpactResolved) {
    payBonus(profile);
    if (profile.coinBurst) coinsFrom(position, 4);
    if (profile.splits) shatter(position, meteor);
  }
  if (profile.leavesHazard) leaveResidue(position, profile.color);
});

function payBonus({ name, reward, coinBurst }: SpecialVirizaProfile & Partial<MeteorClass>): void {
  if (reward <= 1) return;
  // Iron's reward of 2 pays (2 - 1) * 2 = 2 coins, and gold's 5 pays (5 - 1) * 6 = 24. A shard's
  // 0.4 has already returned above.
  const bonus = Math.max(1, roundUp((reward - 1) * (coinBurst ? 6 : 2)));
  earnCoins(bonus);
  speak(`${name} bonus: +${bonus} coins.`, 1300);
}

export function shatter({ x, y, z }: Vector3Like, { maxHealth }: VirizaRecord): void {
  for (let i = 0; i < 2; i++) {
    const spot = {
      x: x + randomBetween(-0.55, 0.55),
      y: y + randomBetween(0.25, 0.75),
      z: z + randomBetween(-0.55, 0.55),
    };
    const shard = spawnFragment(spot, 0.56, CRYSTAL_SHARD);
    if (!shard) continue;
    shard.radius *= 0.62;
    // A parent with a maxHealth of 50 gives shards of 11. A parent with 0 counts as 8, which ends
    // at the minimum of 2.
    shard.health = shard.maxHealth = Math.max(2, roundUp((maxHealth || 8) * 0.22));
    shard.speed = Math.max(1.15 * shard.speed, 0.045);
    shard.bornAt = clock.now();
    addClassLook(shard, CRYSTAL_SHARD.color);
  }
  speak("Crystal meteor shattered into fragments!", 1400);
}
