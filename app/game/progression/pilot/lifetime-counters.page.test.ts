/** The lifetime counters: each event is counted once, and only if it really happened. */
import { beforeAll, expect, it } from "vitest";
import { openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import type { EnemyRecord, VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";

// The rows share one opened game, and the tutorial is marked complete so that `startGame` leads to
// an ordinary run.
beforeAll(async () => {
  await openGame();
  progress.tutorialComplete = true;
});

function meteor(): VirizaRecord {
  return ops.spawnObstacle(clock.now()) as VirizaRecord;
}

function enemy(isBoss = false): EnemyRecord {
  return ops.spawnEnemyShip(clock.now(), isBoss) as EnemyRecord;
}

/**
 * Destroys the same target two times in a row. The second call must add nothing, so the rows that
 * use this still expect 1.
 */
function twice<T>(target: T, destroy: (target: T) => void): void {
  destroy(target);
  destroy(target);
}

function clearWave(tutorialMode: boolean): void {
  run.tutorialMode = tutorialMode;
  twice(clock.now(), ops.completeWave);
}

// Each row has a name, an action and the exact counters that it may leave behind. The targets are
// spawned inside the actions, so they belong to the run that the test body has just started. In
// the last row `count` rejects -1, since it adds only amounts above 0.
it.each<[string, () => unknown, Record<string, number>]>([
  ["a meteor shot down, twice", () => twice(meteor(), (it) => ops.destroyViriza(it, true)), { meteors: 1 }],
  ["a meteor that hits the deck", () => ops.detonateVirizaOnPlatform(meteor()), {}],
  ["a raider shot down, twice", () => twice(enemy(), (it) => ops.destroyEnemy(it)), { raiders: 1 }],
  ["a raider that withdraws", () => ops.destroyEnemy(enemy(), false), {}],
  ["a boss", () => ops.destroyEnemy(enemy(true)), { bosses: 1 }],
  ["a wave, cleared twice", () => clearWave(false), { waves: 1 }],
  ["a wave of the training", () => clearWave(true), {}],
  ["a run", () => ops.startGame({ sector: 2 }), { runs: 1 }],
  ["nothing", () => services.virizaLive?.count("meteors", -1), {}],
])("%s", (_, act, expected) => {
  // This has to come before the record is replaced: starting a run counts in `runs` itself, and
  // the replacement discards that count. Only the row that starts another run ends with `runs: 1`.
  ops.startGame({ sector: 1 });
  // A damaged record: this should be an object.
  Object.assign(progress, { live: [] });
  act();
  const { combo, ...counted } = services.virizaLive?.live().stats ?? {};
  expect(counted).toEqual(expected);
  expect(combo ?? 0).toBe(run.bestCombo);
});
