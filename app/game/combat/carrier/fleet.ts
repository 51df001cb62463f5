/** Which drones accompany the pilot: the carrier's upgrades send them, and so does one of the run's modules. */

import { ops } from "../../core/operations";
import { lightOf } from "../../core/scene/light-colour";
import { getWarUpgradeLevel } from "./upgrades";

export type DroneType = "repair" | "missile" | "shield" | "laser" | "collector";

export const DRONE_COLORS: Readonly<Record<DroneType, number>> = {
  repair: 0x34d399,
  missile: 0xff7a1a,
  shield: 0x7df9ff,
  laser: 0x49f5ff,
  collector: 0xffcf4a,
};

export const DRONE_LIGHTS = Object.fromEntries(
  Object.entries(DRONE_COLORS).map(([type, color]) => [type, lightOf(color)]),
) as Record<DroneType, ReturnType<typeof lightOf>>;

const MOST = 8;
/** With the one that a module sends. */
export const MOST_DRONES = MOST + 1;

export interface FleetLevels {
  drone: number;
  turret: number;
  missile: number;
  repair: number;
  shield: number;
}

/** The drones that these upgrades send, in the order of their places. */
export function fleetOf({ drone, turret, missile, repair, shield }: FleetLevels): DroneType[] {
  const count = Math.min(MOST, drone + turret + missile + repair + Math.floor(shield / 2));
  const turns: DroneType[] = [
    repair > 0 ? "repair" : "laser",
    missile > 0 ? "missile" : "laser",
    shield > 0 ? "shield" : "laser",
    "laser",
  ];
  return Array.from({ length: count }, (_, i) => turns[i % 4] as DroneType);
}

const SENDERS = ["drone", "turret", "missile", "repair", "shield"] as const;
/** Levels and module that the present fleet was sent by. */
const known = { drone: 0, turret: 0, missile: 0, repair: 0, shield: 0, collectorDrone: 0 };
let fleet: readonly DroneType[] = [];

/** The present fleet; the list stays the same one until an upgrade or a module changes it. */
export function currentFleet(): readonly DroneType[] {
  const { collectorDrone = 0 } = ops.getRunModuleBonuses();
  let isSame = known.collectorDrone === collectorDrone;
  for (const id of SENDERS) {
    const level = getWarUpgradeLevel(id);
    isSame &&= known[id] === level;
    known[id] = level;
  }
  if (isSame) return fleet;
  known.collectorDrone = collectorDrone;
  fleet = [...fleetOf(known), ...(collectorDrone ? ["collector" as const] : [])];
  return fleet;
}

/** No further upgrade would send another drone. */
export function isFleetFull(): boolean {
  currentFleet(); // looks up what is known
  return fleetOf(known).length === MOST;
}
