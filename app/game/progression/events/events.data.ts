/** The sector events: what may come over a wave for a while. */
import type { LineIcon } from "../perks/line-icons";

export const EVENTS = [
  {
    id: "golden",
    name: "Golden shower",
    tip: "Golden meteors are worth bonus coins. Shoot them first!",
    color: "#ffd166",
    icon: "coin",
    duration: 13_000,
  },
  {
    id: "ion",
    name: "Ion storm",
    tip: "Virizas fall faster, every kill is worth 50% more points.",
    color: "#5ad1ff",
    icon: "bolt",
    duration: 14_000,
  },
  {
    id: "rain",
    name: "Viriza rain",
    tip: "A swarm of small, weak meteors. Keep shooting!",
    color: "#ff9b42",
    icon: "meteors",
    duration: 10_000,
  },
  {
    id: "supply",
    name: "Supply drop",
    tip: "Protect the supply pod: no meteor may land near it for 15 seconds.",
    color: "#62e6ae",
    icon: "crate",
    duration: 15_000,
  },
] as const satisfies readonly {
  id: string;
  name: string;
  /** What to do. */
  tip: string;
  color: string;
  icon: LineIcon;
  /** Milliseconds. */
  duration: number;
}[];

export type EventRow = (typeof EVENTS)[number];
export type EventId = EventRow["id"];
