/**
 * The colours of a meteor's fire, smoke and sparks. They come from its rock's skin, or from its special class or kind.
 */
import type { Ramp } from "../../engine/effects/fire-pool";
import type { RampRow, RockSkin } from "./rock-skins.data";

export interface BurningColours {
  glow: number;
  /** The hottest part of the flame. */
  core: number;
  fire: Ramp;
  smoke: Ramp;
  sparks: Ramp;
}

const rampOf = (row: RampRow): Ramp =>
  Float32Array.from(
    row.flatMap((color) => [color >> 16, (color >> 8) & 255, color & 255]),
    (channel) => channel / 255,
  );

const cache = new Map<string, BurningColours>();

/** The colours of a skin. The colour of a special class or kind replaces all of them except the smoke's. */
export function burningColours({ name, fire, smoke, glow }: RockSkin, special?: number): BurningColours {
  const key = `${name} ${special}`;
  let colours = cache.get(key);
  if (!colours) {
    colours = {
      glow: special ?? glow,
      core: special ?? fire[0],
      fire: rampOf(special === undefined ? fire : [0xffffff, special, 0x1a1a1a]),
      smoke: rampOf(smoke),
      sparks: rampOf([0xffffff, special ?? fire[1], fire[2]]),
    };
    cache.set(key, colours);
  }
  return colours;
}
