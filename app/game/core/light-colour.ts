/** The light that gives the eye a colour: the picture is made of light, and a plain colour number would turn out pale. */
import { Color } from "three";

const mixed = new Color();

export const lightOf = (color: number): Color => new Color(color).convertSRGBToLinear();

/** The same as a number, for materials that are shared by their colour. */
export const lightHex = (color: number): number => mixed.set(color).convertSRGBToLinear().getHex();
