/** The designs of the players' ships, and where each ship's turret is mounted. */
import type { HeroId } from "../../../core/tables";
import type { ShipDesign, Triple } from "../design";
import { knight } from "./knight.data";
import { lunar } from "./lunar.data";
import { miner } from "./miner.data";
import { phantom } from "./phantom.data";
import { plasma } from "./plasma.data";
import { scout } from "./scout.data";
import { sentinel } from "./sentinel.data";
import { spark } from "./spark.data";
import { voidSkimmer } from "./void.data";

/**
 * The record type requires exactly one design for each hero id. `void` is a reserved word and
 * can't name an import, so that design arrives as `voidSkimmer`.
 */
export const SHIPS: Readonly<Record<HeroId, ShipDesign>> = {
  scout,
  knight,
  spark,
  lunar,
  plasma,
  miner,
  void: voidSkimmer,
  sentinel,
  phantom,
};

/**
 * Hand-set positions that don't follow the hulls. The scout's spine tops out near 0.242 at z =
 * -0.38, just under its mount's 0.25, so recheck after reshaping.
 */
export const MOUNTS: Readonly<Record<HeroId, Triple>> = {
  scout: [0, 0.25, -0.38],
  knight: [0, 0.34, -0.35],
  spark: [0, 0.22, -0.25],
  lunar: [0, 0.22, -0.12],
  plasma: [0, 0.23, -0.28],
  miner: [0, 0.31, -0.3],
  void: [0, 0.13, -0.22],
  sentinel: [0, 0.21, -0.32],
  phantom: [0, 0.2, -0.32],
};
