/** The event that is on. Its time goes on through a break, and stands in a menu pause. */

import { runNow } from "../../core/loop/run-clock";
import { run } from "../../core/state/run";
import type { EventId } from "./events.data";
import type { SupplyPod } from "./supply-pod";

export const eventState = {
  id: "" as EventId | "",
  /** When it ends, as `runNow()` tells it, and how long it lasts, in ms. */
  until: 0,
  total: 0,
  /** A mode has called it. */
  forced: false,
  /** The sector, from 1, of the last event that came by chance. */
  sectorUsed: 0,
  /** The wave for which chance was asked last. */
  lastWave: "",
  pod: null as SupplyPod | null,
};

export const isEventOn = (id: EventId): boolean =>
  eventState.id === id && runNow() < eventState.until && run.gameRunning;
