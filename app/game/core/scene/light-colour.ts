/** The light that gives the eye a colour: the picture is made of light, and a plain colour number would turn out pale. */
import { Color } from "three";

const mixed = new Color();

export const lightOf = (color: number): Color => new Color(color).convertSRGBToLinear();

/** The same as a number, for materials that are shared by their colour. */
export const lightHex = (color: number): number => mixed.set(color).convertSRGBToLinear().getHex();

/** The light of what hurts the ship, in whatever sector: some are as golden as coins, or as blue as the deck. */
export const DANGER = lightHex(0xff2d3d);
