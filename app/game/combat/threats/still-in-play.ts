/**
 * Ignores hits on anything that is already gone. A late shot or a second blast can't kill it again or pay twice. These
 * are the outermost layers, so no other layer sees such a hit.
 */
import { wrap } from "../../core/operations";
import { run } from "../../core/state/run";

wrap("destroyViriza", "still-in-play", (next) => (meteor, shotDown) => {
  if (run.obstacles.includes(meteor)) next(meteor, shotDown);
});

wrap("damageEnemy", "still-in-play", (next) => (enemy, damage, color, source) => {
  if (run.enemies.includes(enemy)) next(enemy, damage, color, source);
});

wrap("destroyEnemy", "still-in-play", (next) => (enemy, shotDown) => {
  if (run.enemies.includes(enemy)) next(enemy, shotDown);
});

wrap("damageGroundMine", "still-in-play", (next) => (mine, damage, color) => {
  if (run.groundHazards.includes(mine)) next(mine, damage, color);
});

wrap("detonateGroundMine", "still-in-play", (next) => (mine, triggeredByPlayer) => {
  if (run.groundHazards.includes(mine)) next(mine, triggeredByPlayer);
});
