/** The top of the pilot's page: talents, then achievements. What else belongs to the pilot stands below. */
import { wrap } from "../core/operations";
import { achievementsCard } from "./achievements-card";
import { talentTree } from "./talent-tree";

wrap("deckCards", "achievements", (next) => (page) => {
  const cards = next(page);
  return page === "pilot" ? [talentTree(), achievementsCard(), ...cards] : cards;
});
