/** Converts colours from sRGB to linear. The renderer expects linear ones, and an unconverted colour looks pale. */
import { Color } from "three";

const scratch = new Color();

export const linearColor = (color: number): Color => new Color(color).convertSRGBToLinear();

/** Returns a number, for materials that are cached by colour. */
export const linearHex = (color: number): number => scratch.set(color).convertSRGBToLinear().getHex();

/**
 * Everything that can hurt the ship is red, because sector colours can be as golden as coins or as blue as the deck.
 */
export const DANGER = linearHex(0xff2d3d);
