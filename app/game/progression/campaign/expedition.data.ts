/** The expedition's tables: difficulty modes, raider factions and checkpoint events. */

export interface ExpeditionMode {
  id: string;
  name: string;
  /** Factor on the number of meteors and raiders in each wave. */
  enemies: number;
}

export const DIFFICULTIES: readonly ExpeditionMode[] = [
  { id: "standard", name: "Standard", enemies: 1 },
  { id: "veteran", name: "Veteran", enemies: 1.18 },
  { id: "nightmare", name: "Nightmare", enemies: 1.38 },
  { id: "daily", name: "Daily Seed", enemies: 1.1 },
];

/** Raiders belong to these factions in turn. Weapons are strong against some and weak against others. */
export const FACTIONS = ["raiders", "swarm", "sentinels"] as const;

export interface ExpeditionEvent {
  id: "repair" | "protect" | "reroute" | "sacrifice";
  name: string;
  text: string;
  /** The text of the card that accepts it. */
  decision: string;
}

export const EVENTS: readonly ExpeditionEvent[] = [
  {
    id: "repair",
    name: "Carrier Repairs",
    text: "Spend the quiet window to restore carrier plating.",
    decision: "Repair +180 carrier integrity",
  },
  {
    id: "protect",
    name: "Escort Protocol",
    text: "Stay close to the carrier during the next wave.",
    decision: "Protect: +25% score and medal progress",
  },
  {
    id: "reroute",
    name: "Signal Reroute",
    text: "A salvage signal opens a dangerous shortcut.",
    decision: "Reroute: elite route, +1 module roll",
  },
  {
    id: "sacrifice",
    name: "Emergency Sacrifice",
    text: "Abandon a cargo pod to buy the carrier time.",
    decision: "Sacrifice cargo: +140 coins, carrier -90 integrity",
  },
];
