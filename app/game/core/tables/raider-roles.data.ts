/** What raiders of each role look like and how they move. */

export interface EnemyRoleRow {
  /** A role without one takes the sector's ring colour, a boss its own. */
  accent?: number;
  /** Way of moving. */
  move?: "strafe" | "kite" | "guard" | "weave" | "charge" | "support" | "carrier";
}

const roles = {
  fighter: { accent: 0x28d7ff, move: "strafe" },
  sniper: { accent: 0xffd166, move: "kite" },
  shield: { accent: 0x49f5ff, move: "guard" },
  mineLayer: { accent: 0xff7a1a, move: "weave" },
  charger: { accent: 0xff4d2e, move: "charge" },
  support: { accent: 0x34d399, move: "support" },
  command: {},
  kamikaze: { move: "charge" },
  carrierHunter: { move: "carrier" },
  shieldRaider: { move: "guard" },
  empRaider: { move: "weave" },
} satisfies Record<string, EnemyRoleRow>;

export const ENEMY_ROLE_MODELS: Readonly<Record<keyof typeof roles, EnemyRoleRow>> = roles;

/** The hull that a raider wears, as a ship id. */
export const HD_ENEMY_HULLS: Readonly<Record<keyof typeof roles, string>> = {
  fighter: "spark",
  sniper: "sentinel",
  shield: "knight",
  mineLayer: "plasma",
  charger: "scout",
  support: "lunar",
  command: "void",
  kamikaze: "phantom",
  carrierHunter: "miner",
  shieldRaider: "knight",
  empRaider: "void",
};
