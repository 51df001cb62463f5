/** The pages of the menu, in the order of its navigation. */
import type { IconName } from "./icons";

/**
 * `as const` keeps each id as a literal type, and `satisfies` still checks that each icon is a
 * known IconName. The menu draws its buttons and articles in this order.
 */
export const MENU_PAGES = [
  { id: "play", label: "Play", icon: "play" },
  { id: "campaign", label: "Campaign map", icon: "map" },
  { id: "hangar", label: "Hangar", icon: "ship" },
  { id: "arsenal", label: "Weapons", icon: "bolt" },
  { id: "colors", label: "Ship colors", icon: "palette" },
  { id: "missions", label: "Missions", icon: "target" },
  { id: "shop", label: "Shop", icon: "cart" },
  { id: "online", label: "Online co-op", icon: "globe" },
  { id: "leaderboard", label: "Leaderboard", icon: "trophy" },
  { id: "pilot", label: "Pilot & routes", icon: "pilot" },
  { id: "settings", label: "Settings", icon: "gear" },
] as const satisfies readonly { id: string; label: string; icon: IconName }[];

/**
 * Derived from the rows, so a new row extends the union. A page whose `menuCards` list is empty
 * stays out of the navigation.
 */
export type MenuPageId = (typeof MENU_PAGES)[number]["id"];
