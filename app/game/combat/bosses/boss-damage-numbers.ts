/** Shows the damage numbers of a boss beside it instead of in front of its hull. */
import { Vector3 } from "three";
import { wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { random } from "../../core/values/random";

/** Offsets from the boss's centre. */
const OFFSET_X = 2.7;
const OFFSET_Y = 0.3;

const shifted = new Vector3();

wrap("spawnFloatingDamageText", "boss-damage-numbers", (next) => (position, ...rest) => {
  const isBoss = run.enemies.some((enemy) => enemy.isBoss && enemy.mesh.position === position);
  if (!isBoss) return next(position, ...rest);
  const side = random() < 0.5 ? -1 : 1;
  next(shifted.copy(position as Vector3).add({ x: side * OFFSET_X, y: OFFSET_Y, z: 0 }), ...rest);
});
