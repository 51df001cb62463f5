/** The routes to the next sector. */

/** The numbers apply in the sector that the route leads to. */
export interface CampaignRoute {
  id: string;
  name: string;
  description: string;
  /** Only on the rare routes. */
  v32Node?: "repair" | "shop" | "event";
  /** The picture on its card. Without one, the card has an icon. */
  preview?: string;
  /** Factors on how often meteors, raiders, coins and support from the carrier appear. */
  virizaRate: number;
  enemyRate: number;
  coinRate: number;
  pickupRate?: number;
  /** Factor on the value of coins and kills. */
  coinBonus?: number;
  carrierRepair?: number;
  /** Factor on experience. */
  xpBonus?: number;
  /** Additional weapon damage, as a fraction. */
  damageBonus?: number;
  /** Additional combo score, as a fraction. */
  scoreBonus?: number;
  bossHealth?: number;
  /** Factor on the coins and the repair for destroying a boss. */
  bossReward?: number;
  /** Only raises the displayed risk. */
  heatPenalty?: number;
}

export const CAMPAIGN_ROUTES: readonly CampaignRoute[] = [
  {
    id: "safe",
    name: "Safe Drift",
    description: "Lower meteor pressure and better carrier repairs.",
    virizaRate: 0.82,
    enemyRate: 0.92,
    coinRate: 0.9,
    pickupRate: 1.22,
    carrierRepair: 1.25,
    xpBonus: 0.9,
  },
  {
    id: "salvage",
    name: "Salvage Belt",
    description: "Fewer physical coins, but each salvage cache is worth more.",
    virizaRate: 1.04,
    enemyRate: 0.96,
    coinRate: 0.35,
    pickupRate: 1.35,
    coinBonus: 1.55,
    xpBonus: 1.05,
  },
  {
    id: "elite",
    name: "Elite Ambush",
    description: "Harder enemy waves with better score and mastery gains.",
    virizaRate: 1.08,
    enemyRate: 1.42,
    coinRate: 1.1,
    scoreBonus: 0.18,
    xpBonus: 1.35,
    bossHealth: 1.12,
  },
  {
    id: "boss",
    name: "Command Hunt",
    description: "Boss pressure rises, but boss rewards are much stronger.",
    virizaRate: 0.96,
    enemyRate: 1.16,
    coinRate: 1.18,
    bossHealth: 1.24,
    bossReward: 1.55,
    xpBonus: 1.5,
  },
  {
    id: "storm",
    name: "Solar Storm",
    description: "Weapons hit harder but heat and meteor pressure increase.",
    virizaRate: 1.22,
    enemyRate: 1.06,
    coinRate: 1.08,
    damageBonus: 0.16,
    heatPenalty: 1.18,
    xpBonus: 1.2,
  },
  {
    id: "repair",
    name: "Repair Dock",
    description: "Lower danger and large carrier/hull repair after the next sector.",
    v32Node: "repair",
    preview: "assets/ships-hd/preview-bulwark.png",
    virizaRate: 0.78,
    enemyRate: 0.78,
    coinRate: 0.75,
    pickupRate: 1.45,
    carrierRepair: 1.65,
    xpBonus: 0.82,
  },
  {
    id: "blackmarket",
    name: "Black Market",
    description: "More coins and rare modules, but raiders hit harder.",
    v32Node: "shop",
    preview: "assets/ships-hd/preview-hammerhead.png",
    virizaRate: 1.02,
    enemyRate: 1.28,
    coinRate: 1.82,
    pickupRate: 1.1,
    coinBonus: 1.45,
    xpBonus: 1.12,
  },
  {
    id: "anomaly",
    name: "Anomaly Gate",
    description: "Unstable special event node with high XP and strange meteor behavior.",
    v32Node: "event",
    preview: "assets/ships-hd/preview-gemini.png",
    virizaRate: 1.18,
    enemyRate: 1.12,
    coinRate: 1.25,
    damageBonus: 0.08,
    heatPenalty: 1.12,
    xpBonus: 1.55,
    scoreBonus: 0.18,
  },
];
