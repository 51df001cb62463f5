/** The fire, smoke and sparks of all burning meteors. */
import { FirePool } from "../../engine/effects/fire-pool";
import { shipFadeUniforms } from "../../engine/effects/ship-fade";
import { meteorLight } from "../../engine/scene/lights";

/**
 * The spread copies only references, so these stay the same uniform objects that their own modules
 * hold.
 */
const uniforms = { ...shipFadeUniforms, dimming: meteorLight };
const growth = [0.6, 0.8] as const;

export const fire = new FirePool(
  "meteor flames",
  { capacity: [950, 1400], lift: 1.2, drag: 1.5, growth, body: 0.35, light: 0.4 },
  uniforms,
);
export const smoke = new FirePool(
  "meteor smoke",
  { capacity: [450, 700], lift: 0.6, drag: 1.2, growth, body: 0.6, light: 0.5 },
  uniforms,
);
/**
 * The lift has the opposite sign to that of fire and smoke, so it pulls the sparks the other way.
 */
export const sparks = new FirePool(
  "meteor sparks",
  { capacity: [360, 500], lift: -9, drag: 0.4, growth, body: 0.2, light: 1 },
  uniforms,
);
/** In drawing order: fire covers smoke. */
export const burningPools = [smoke, fire, sparks];
