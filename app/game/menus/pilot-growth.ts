/** The top of the pilot's page: talents, then achievements. */
import { wrap } from "../core/operations";
import { talentTree } from "./talent-tree";

wrap("deckCards", "pilot-talents", (next) => (page) => {
  const cards = next(page);
  return page === "pilot" ? [talentTree(), ...cards] : cards;
});
