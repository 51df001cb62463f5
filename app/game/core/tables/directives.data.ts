/** The directives: optional goals, one per sector in turn. */

export interface DirectiveRow {
  /**
   * The row has no field for the goal's kind or amount, so the id is what tells the directives
   * apart.
   */
  id: string;
  name: string;
  description: string;
  /** Coins. Later sectors add to it. */
  reward: number;
}

/**
 * The order matters because sectors take the directives in turn: with five rows, the same one
 * returns after five sectors, and inserting a row shifts those that follow.
 */
export const MISSION_OBJECTIVE_TYPES: readonly DirectiveRow[] = [
  {
    id: "protectCarrier",
    name: "Protect the Evacuation Carrier",
    description: "Keep carrier integrity above 70% until sector clear.",
    reward: 160,
  },
  {
    id: "breakRaiders",
    name: "Break the Raider Wing",
    description: "Destroy the required enemy ships before sector clear.",
    reward: 180,
  },
  {
    id: "salvageRun",
    name: "Salvage the Route",
    description: "Collect the required coins before sector clear.",
    reward: 150,
  },
  {
    id: "virizaScreen",
    name: "Viriza Screen",
    description: "Destroy the required meteors before sector clear.",
    reward: 170,
  },
  {
    id: "comboSignal",
    name: "Hold Combat Signal",
    description: "Reach the required combo before sector clear.",
    reward: 190,
  },
];
