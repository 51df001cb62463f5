/** How dense fire and smoke are, by quality: those of meteors and of engines. */
import { ops } from "../../core/operations";

const DENSITY = { low: 0.3, medium: 0.6, high: 0.85, cinematic: 1 };

export const burningDensity = () => DENSITY[ops.getGraphicsQuality()];
