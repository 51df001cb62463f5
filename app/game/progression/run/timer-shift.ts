/** After a menu pause, moves all times of the run forward by its length, so that no timer fires early. */

import { exposeToConsole } from "../../core/console-names";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { isFinitePositive, shiftRuntimeTimestampFields } from "../../core/values/timestamps";

/** The run's own state also has times with these endings. */
const OTHER_TIMES = /(Time|Since)$/;

/** Moves every time of the run forward by this many ms. */
export function shiftRunTimersAfterPause(pauseDuration: number): void {
  if (!isFinitePositive(pauseDuration)) return;
  run.pausedMs += pauseDuration;
  const state = run as unknown as Record<string, unknown>;
  for (const [key, value] of Object.entries(state)) {
    if (OTHER_TIMES.test(key) && isFinitePositive(value)) state[key] = value + pauseDuration;
  }
  // Particles are skipped: they age by simulation steps, not by the clock.
  const visited = new Set<unknown>([run.particles]);
  shiftRuntimeTimestampFields(run, pauseDuration, visited);
  shiftRuntimeTimestampFields(services.__virizaUniversalAbilityState, pauseDuration, visited);
  shiftRuntimeTimestampFields(services.VirizaBossGateV38, pauseDuration, visited);
}

exposeToConsole({ shiftRunTimersAfterPause });
