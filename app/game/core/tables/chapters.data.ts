/** Names and texts of the campaign and its chapters, for the star chart and the pilot's log. */

export const CAMPAIGN_NAME = "Operation Lantern";

/** The endless mode. In the story, it takes place after the campaign. */
export const ENDLESS_NAME = "The Long Watch";
export const ENDLESS_STORY = "The storm has followed the Vireon to the colony's new world.";

/** The three acts. Radio lines that aren't tied to a sector differ by act. */
export const ACTS = [
  { from: 1, to: 15, label: "Act I", name: "The Toll" },
  { from: 16, to: 35, label: "Act II", name: "The Hand That Throws" },
  { from: 36, to: 51, label: "Act III", name: "What We Carry" },
] as const;

/** The act of a sector, counted from 0. */
export function actOf(sector: number): 0 | 1 | 2 {
  return sector <= ACTS[0].to ? 0 : sector <= ACTS[1].to ? 1 : 2;
}

export interface ChapterRow {
  /** The first sector of the chapter, from 1. */
  from: number;
  title: string;
  /** The entry in the Vireon's log. */
  text: string;
}

/** A chapter has five sectors and ends with a boss. The last chapter is a single sector. */
export const CHAPTERS: readonly ChapterRow[] = [
  {
    from: 1,
    title: "The Broken Moon",
    text: "The moon came down in pieces on the world it used to light. The Vireon got away with 4,112 people and one sealed vault. The gate to Talmera is 51 sectors off. The escort is you.",
  },
  {
    from: 6,
    title: "Toll Road",
    text: "The Drift Clans have lived on this debris for three generations, and they charge for crossing it. Korrin Dask has named his price. Captain Hollin read it out at dinner, and people asked for more soup.",
  },
  {
    from: 11,
    title: "A Debt Unpaid",
    text: "Dask's raiders come in pairs now. They go for the engines and leave the cabins alone. TALLY worked out why: nobody sinks a ship that owes him money.",
  },
  {
    from: 16,
    title: "Steered Stones",
    text: "TALLY has plotted nine thousand meteors. A rock falls where something pulls it. These turn to follow us. The clans swear that they have no such machine, and for once they sound frightened.",
  },
  {
    from: 21,
    title: "The Signal",
    text: "Something speaks to us in words cut from our own distress calls. It seems to have no others. Half the crew have asked for their old voices back. TALLY has asked it for its name.",
  },
  {
    from: 26,
    title: "What Listens Back",
    text: "At night TALLY puts questions to it, in plain numbers. It is older than our sun's name, and there is only one of it. Asked what it carries, it sends a zero, and goes on sending it until morning.",
  },
  {
    from: 31,
    title: "A Common Enemy",
    text: "A storm of stones went through the clans' winter harbour in a single night. Korrin Dask called us to ask if our sick bay took strangers. The captain said that it was full of them already.",
  },
  {
    from: 36,
    title: "The Seed Vault",
    text: "It was built to sow worlds, and whoever could have told it to stop is long gone. So it throws empty pods. On deck nine we carry eleven million seeds. It can smell them.",
  },
  {
    from: 41,
    title: "Wings Beside Us",
    text: "Thirty clan ships fly on our flank, no two of them the same wrong colour. Dask has sent no bill. TALLY keeps his ledger all the same, and has written 'paid' beside every name.",
  },
  {
    from: 46,
    title: "The Last Storm",
    text: "All that the machine has left is in the air. The captain no longer reads the damage out at dinner. On deck nine somebody has put a bean in a cup of soil, just to see. It came up on Tuesday.",
  },
  {
    from: 51,
    title: "Through the Gate",
    text: "Behind the gate there is Talmera, and weather. In front of it stands the oldest thing we have ever met, with its hands empty. The captain has one order left. She has been saving it.",
  },
];
