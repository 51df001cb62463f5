/** The five classes of special meteors, one row each. */
import type { SpecialVirizaProfile } from "./meteor-spawn";

export interface MeteorClass extends SpecialVirizaProfile {
  hp: number;
  speed: number;
  /** Size multiplier. */
  scale: number;
  /** How often it spawns, relative to the other classes. */
  weight: number;
  /** It shatters into two shards. */
  splits?: boolean;
  /** It drops coins, and its bonus is three times as large. */
  coinBurst?: boolean;
  /** It leaves a mine or a glowing puddle on the deck, whether it is shot down or lands. */
  leavesHazard?: boolean;
  /** It has a long trail of smoke. */
  longTrail?: boolean;
}

export const SPECIAL_VIRIZA_TYPES: readonly MeteorClass[] = [
  { id: "iron", name: "Iron Viriza", weight: 18, color: 0x9ca3af, hp: 2.35, speed: 0.72, scale: 1.18, reward: 2 },
  {
    id: "crystal",
    name: "Crystal Viriza",
    weight: 14,
    color: 0x9be7ff,
    hp: 1.25,
    speed: 1.08,
    scale: 1.03,
    reward: 2,
    splits: true,
  },
  {
    id: "gold",
    name: "Gold Viriza",
    weight: 10,
    color: 0xffcf4a,
    hp: 0.92,
    speed: 0.9,
    scale: 0.96,
    reward: 5,
    coinBurst: true,
  },
  {
    id: "radioactive",
    name: "Radioactive Viriza",
    weight: 9,
    color: 0x57ff7a,
    hp: 1.7,
    speed: 0.82,
    scale: 1.06,
    reward: 3,
    leavesHazard: true,
  },
  {
    id: "comet",
    name: "Comet Viriza",
    weight: 12,
    color: 0xff7a1a,
    hp: 0.78,
    speed: 1.58,
    scale: 0.9,
    reward: 2,
    longTrail: true,
  },
];

export const CRYSTAL_SHARD: SpecialVirizaProfile = {
  id: "crystalShard",
  name: "Crystal Shard",
  color: 0x9be7ff,
  reward: 0.4,
};
