/** Coins won in a run belong to the pilot at once, and count for the run and the sector. */
import { ops } from "./operations";
import { progress } from "./progress";
import { run } from "./run";

export function earnCoins(amount: number): void {
  progress.coins += amount;
  run.runCoins += amount;
  run.levelCoins += amount;
  ops.requestProgressSave();
}
