/** Decides which drones accompany the player. Carrier upgrades provide them, and so does one of the run modules. */

import { ops } from "../../core/operations";
import { linearColor } from "../../core/scene/linear-colour";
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
  Object.entries(DRONE_COLORS).map(([type, color]) => [type, linearColor(color)]),
) as Record<DroneType, ReturnType<typeof linearColor>>;

const MAX_UPGRADE_DRONES = 8;
/** Including the run module's collector drone. */
export const MAX_DRONES = MAX_UPGRADE_DRONES + 1;

interface FleetLevels {
  drone: number;
  turret: number;
  missile: number;
  repair: number;
  shield: number;
}

/** The drones that upgrades of these levels provide, in formation order. */
export function fleetOf({ drone, turret, missile, repair, shield }: FleetLevels): DroneType[] {
  const count = Math.min(MAX_UPGRADE_DRONES, drone + turret + missile + repair + Math.floor(shield / 2));
  const pattern: DroneType[] = [
    repair > 0 ? "repair" : "laser",
    missile > 0 ? "missile" : "laser",
    shield > 0 ? "shield" : "laser",
    "laser",
  ];
  return Array.from({ length: count }, (_, i) => pattern[i % 4] as DroneType);
}

const FLEET_UPGRADES = ["drone", "turret", "missile", "repair", "shield"] as const;
/** The upgrade levels and the module bonus that `fleet` was computed from. */
const basis = { drone: 0, turret: 0, missile: 0, repair: 0, shield: 0, collectorDrone: 0 };
let fleet: readonly DroneType[] = [];

/** The current fleet. Returns the same array until an upgrade or a module changes it. */
export function currentFleet(): readonly DroneType[] {
  const { collectorDrone = 0 } = ops.getRunModuleBonuses();
  let hasChanged = basis.collectorDrone !== collectorDrone;
  basis.collectorDrone = collectorDrone;
  for (const id of FLEET_UPGRADES) {
    const level = getWarUpgradeLevel(id);
    hasChanged ||= basis[id] !== level;
    basis[id] = level;
  }
  if (hasChanged) fleet = [...fleetOf(basis), ...(collectorDrone ? ["collector" as const] : [])];
  return fleet;
}

/** Whether no upgrade could add another drone. */
export function isFleetFull(): boolean {
  return currentFleet().filter((type) => type !== "collector").length === MAX_UPGRADE_DRONES;
}
