/** The table of sector events. See README.md for how to add one. */
import type { LineIcon } from "../perks/line-icons";

export const EVENTS = [
  {
    id: "golden",
    name: "Golden shower",
    tip: "Golden meteors are worth bonus coins. Shoot them first!",
    color: "#ffd166",
    icon: "coin",
    duration: 13_000,
    firstSector: 2,
    squad: "host",
    tintsSky: true,
  },
  {
    id: "ion",
    name: "Ion storm",
    tip: "Virizas fall faster, every kill is worth 50% more points.",
    color: "#5ad1ff",
    icon: "bolt",
    duration: 14_000,
    firstSector: 2,
    squad: "host",
    tintsSky: true,
  },
  {
    id: "rain",
    name: "Viriza rain",
    tip: "A swarm of small, weak meteors. Keep shooting!",
    color: "#ff9b42",
    icon: "meteors",
    duration: 10_000,
    firstSector: 2,
    squad: "host",
    tintsSky: false,
  },
  {
    id: "supply",
    name: "Supply drop",
    tip: "Protect the supply pod: no meteor may land near it for 15 seconds.",
    color: "#62e6ae",
    icon: "crate",
    duration: 15_000,
    firstSector: 3,
    squad: "everyone",
    tintsSky: false,
  },
] as const satisfies readonly {
  id: string;
  name: string;
  /** Tells the player what to do. */
  tip: string;
  color: string;
  icon: LineIcon;
  /** In ms. */
  duration: number;
  /** The first sector in which it can happen, counted from 1. */
  firstSector: number;
  /**
   * Who can get it in a squad. If it changes meteors, only the host: all meteors are spawned there and sent to the
   * clients. Anything else works for everyone, since each pilot's page rolls its own events.
   */
  squad: "everyone" | "host";
  /** Tints the sky. The colour is in the style sheet, by the event's id. */
  tintsSky: boolean;
}[];

export type EventRow = (typeof EVENTS)[number];
export type EventId = EventRow["id"];
