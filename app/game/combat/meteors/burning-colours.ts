/** The colours in which a meteor burns: those of its skin, or of its class or kind. */
import type { RampRow, RockSkin } from "./rock-skins.data";

/** Three colours as nine numbers from 0 to 1. */
export type Ramp = Float32Array;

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
    (part) => part / 255,
  );

const known = new Map<string, BurningColours>();

/** What a skin burns in; a class or kind brings a colour of its own, and only the smoke stays. */
export function burningColours({ name, fire, smoke, glow }: RockSkin, special?: number): BurningColours {
  const key = `${name} ${special}`;
  let colours = known.get(key);
  if (!colours) {
    colours = {
      glow: special ?? glow,
      core: special ?? fire[0],
      fire: rampOf(special === undefined ? fire : [0xffffff, special, 0x1a1a1a]),
      smoke: rampOf(smoke),
      sparks: rampOf([0xffffff, special ?? fire[1], fire[2]]),
    };
    known.set(key, colours);
  }
  return colours;
}
