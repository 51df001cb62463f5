/** The exhaust particles of all ships. */
import { Color, type Vector3 } from "three";
import { on } from "../../core/moments";
import { FirePool } from "../../engine/effects/fire-pool";
import { noFadeUniforms } from "../../engine/effects/ship-fade";

const pool = new FirePool(
  "ship exhaust",
  { capacity: [600, 900], lift: 0, drag: 2.2, growth: [1, -0.5], body: 0, light: 1 },
  { ...noFadeUniforms, dimming: { value: 1 } },
);

on("ready", () => pool.addToScene());

const ASH = new Color(0.039, 0.059, 0.102);
const ramp = new Float32Array(9);
ASH.toArray(ramp, 6);
const ripe = new Color();

/** Emits a puff in world space. `life` is in seconds, `velocity` in units per second. */
export function emitExhaust({ x, y, z }: Vector3, velocity: Vector3, life: number, size: number, color: Color): void {
  color.toArray(ramp);
  ripe.lerpColors(color, ASH, 0.4).toArray(ramp, 3);
  pool.emit(x, y, z, velocity.x, velocity.y, velocity.z, life, size, ramp);
}

/** Advances the exhaust of all ships. */
export const updateExhaust = (seconds: number) => pool.advance(seconds);
