/** Sound files of impacts on the deck, and the colours of the ships' thruster bursts. */
import type { HeroId } from "./ships.data";

const SCIFI = "assets/sfx/scifi/Audio";

/**
 * The first three paths share the `SCIFI` folder; the last lies in another folder and is written
 * out in full.
 */
export const HAZARD_IMPACT_SOUND_PATHS: readonly string[] = [
  `${SCIFI}/impactMetal_000.ogg`,
  `${SCIFI}/impactMetal_002.ogg`,
  `${SCIFI}/explosionCrunch_002.ogg`,
  "assets/online-sfx/explosion-heavy-3.ogg",
];

interface ShipAccelerationRow {
  burstColor: number;
}

/**
 * Being a `Record` over `HeroId`, the table must have a row for each ship id, so a new id without
 * a colour doesn't compile. Colours are 0xRRGGBB: 0x28d7ff is red 40, green 215, blue 255.
 */
export const SHIP_ACCELERATION_SOUNDS: Readonly<Record<HeroId, ShipAccelerationRow>> = {
  scout: { burstColor: 0x28d7ff },
  knight: { burstColor: 0xffd166 },
  spark: { burstColor: 0xff4d2e },
  lunar: { burstColor: 0x6fb6ff },
  plasma: { burstColor: 0x1fd16a },
  miner: { burstColor: 0xffe08a },
  void: { burstColor: 0x00e5c8 },
  sentinel: { burstColor: 0xff7a1a },
  phantom: { burstColor: 0x1f8fff },
};
