/** Density of the fire and smoke of meteors and engines, by quality. */
import { ops } from "../../core/operations";

const DENSITY = { low: 0.3, medium: 0.6, high: 0.85, cinematic: 1 };

export const fireDensity = () => DENSITY[ops.getGraphicsQuality()];
