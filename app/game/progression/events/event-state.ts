/** The current sector event. Its time runs on in a break, but not in a menu pause. */

import { runNow } from "../../core/loop/run-clock";
import { run } from "../../core/state/run";
import type { EventId } from "./events.data";
import type { SupplyPod } from "./supply-pod";

export const eventState = {
  id: "" as EventId | "",
  /** Its end, on the clock of `runNow()`. */
  until: 0,
  /** Its duration in ms. */
  total: 0,
  /** Started by the rule of a daily run, not at random. */
  forced: false,
  /** The sector of the last random event, counted from 1. */
  sectorUsed: 0,
  /** The last wave for which an event was rolled. */
  lastWave: "",
  pod: null as SupplyPod | null,
};

export const isEventOn = (id: EventId): boolean =>
  eventState.id === id && runNow() < eventState.until && run.gameRunning;
