/** The tabs of the shop. */

interface ShopTab {
  id: string;
  name: string;
}

export const SHOP_TABS: readonly ShopTab[] = [
  { id: "upgrades", name: "Upgrades" },
  { id: "weapons", name: "Weapons" },
  { id: "cosmetics", name: "Cosmetics" },
];
