/** The story's names: what the campaign is called, and its chapters, which the map and the pilot's log share. */

export const CAMPAIGN_NAME = "Operation Lantern";

/** The endless run: the watch over the colony, once the Vireon has arrived. */
export const ENDLESS_NAME = "The Long Watch";
export const ENDLESS_STORY = "The storm has followed the Vireon to the colony's new world.";

export interface ChapterRow {
  /** Its first sector, from 1. */
  from: number;
  title: string;
}

/** A chapter has five sectors and ends at a boss; the last one is the gate alone. */
export const CHAPTERS: readonly ChapterRow[] = [
  { from: 1, title: "The Broken Moon" },
  { from: 6, title: "Toll Road" },
  { from: 11, title: "A Debt Unpaid" },
  { from: 16, title: "Steered Stones" },
  { from: 21, title: "The Signal" },
  { from: 26, title: "What Listens Back" },
  { from: 31, title: "A Common Enemy" },
  { from: 36, title: "The Seed Vault" },
  { from: 41, title: "Wings Beside Us" },
  { from: 46, title: "The Last Storm" },
  { from: 51, title: "Through the Gate" },
];
