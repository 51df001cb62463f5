/** The numbers of hits on a boss rise beside it, not over its hull. */
import { Vector3 } from "three";
import { wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { random } from "../../core/values/random";

/** From its middle, in units. */
const ASIDE = 2.7;
const ABOVE = 0.3;

const place = new Vector3();

wrap("spawnFloatingDamageText", "hits-seen", (next) => (position, ...rest) => {
  const isBoss = run.enemies.some((enemy) => enemy.isBoss && enemy.mesh.position === position);
  if (!isBoss) return next(position, ...rest);
  const side = random() < 0.5 ? -1 : 1;
  next(place.copy(position as Vector3).add({ x: side * ASIDE, y: ABOVE, z: 0 }), ...rest);
});
