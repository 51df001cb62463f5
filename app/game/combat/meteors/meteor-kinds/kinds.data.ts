/** The five meteor kinds, one row each. */
import type { SpecialVirizaProfile } from "../meteor-spawn";
import type { RockPaint } from "../rock-batch";

export type KindId = "shielded" | "rammer" | "cluster" | "magnetic" | "mender";

export interface KindRow extends SpecialVirizaProfile {
  id: KindId;
  /** Multipliers for an ordinary meteor's health, speed and size. */
  hp: number;
  speed: number;
  scale: number;
  /** The first sector in which it spawns. Sectors count from 1. */
  from: number;
  /** How often it spawns, relative to the other kinds. */
  weight: number;
  /** Shown when the player meets the kind for the first time. */
  hint: string;
  /** How its rock is painted, in addition to its colour. */
  rock: Omit<RockPaint, "color">;
}

export const METEOR_KINDS: readonly KindRow[] = [
  {
    id: "shielded",
    name: "Shielded Viriza",
    color: 0x5ad1ff,
    hp: 0.9,
    speed: 0.92,
    scale: 1.04,
    reward: 2,
    from: 2,
    weight: 10,
    hint: "An energy shield absorbs whole hits. Each hit pops one layer, then the rock takes damage.",
    rock: { mix: 0.15, glow: 0.1 },
  },
  {
    id: "rammer",
    name: "Rammer",
    color: 0xff3b3b,
    hp: 1.05,
    speed: 0.6,
    scale: 1,
    reward: 2,
    from: 3,
    weight: 9,
    hint: "Drifts down, stops and glows red... then rams the carrier. Shoot it before it charges!",
    rock: { mix: 0, base: 0x8a2a1e, glow: 0.32 },
  },
  {
    id: "cluster",
    name: "Cluster Viriza",
    color: 0xffb02e,
    hp: 1.2,
    speed: 0.85,
    scale: 1.14,
    reward: 2,
    from: 5,
    weight: 8,
    hint: "Breaks into 3 fast fragments when you shoot it down. Be ready for them.",
    rock: { mix: 0.3, glow: 0.16 },
  },
  {
    id: "magnetic",
    name: "Magnetic Viriza",
    color: 0xc07bff,
    hp: 1.25,
    speed: 0.82,
    scale: 1.08,
    reward: 3,
    from: 6,
    weight: 7,
    hint: "Its magnetic field deflects missiles. Hit it when the field is down (charged Rail goes through).",
    rock: { mix: 0.25, glow: 0.14 },
  },
  {
    id: "mender",
    name: "Mender Viriza",
    color: 0x5dff8f,
    hp: 1,
    speed: 0.75,
    scale: 1,
    reward: 3,
    from: 8,
    weight: 6,
    hint: "Heals the meteors around it every few seconds. Take it out first!",
    rock: { mix: 0.25, glow: 0.14 },
  },
];

/** The fragments of a cluster. */
export const CLUSTER_SHARD: SpecialVirizaProfile = {
  id: "clusterShard",
  name: "Cluster Fragment",
  color: 0xffb02e,
  reward: 0.4,
};
