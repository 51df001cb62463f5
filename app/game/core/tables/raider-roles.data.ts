/** What raiders of each role look like and how they move. */

export interface EnemyRoleRow {
  /** Picture of its shots. */
  laser: string;
  /** A role without one takes the sector's ring colour, a boss its own. */
  accent?: number;
  /** Way of moving. */
  move?: "strafe" | "kite" | "guard" | "weave" | "charge" | "support" | "carrier";
}

const LASERS = "assets/space-shooter/PNG/Lasers";

const roles = {
  fighter: { laser: `${LASERS}/laserBlue08.png`, accent: 0x28d7ff, move: "strafe" },
  sniper: { laser: `${LASERS}/laserGreen14.png`, accent: 0xffd166, move: "kite" },
  shield: { laser: `${LASERS}/laserBlue10.png`, accent: 0x49f5ff, move: "guard" },
  mineLayer: { laser: `${LASERS}/laserRed08.png`, accent: 0xff7a1a, move: "weave" },
  charger: { laser: `${LASERS}/laserRed16.png`, accent: 0xff4d2e, move: "charge" },
  support: { laser: `${LASERS}/laserGreen10.png`, accent: 0x34d399, move: "support" },
  command: { laser: `${LASERS}/laserRed10.png` },
  kamikaze: { laser: `${LASERS}/laserRed01.png`, move: "charge" },
  carrierHunter: { laser: `${LASERS}/laserRed10.png`, move: "carrier" },
  shieldRaider: { laser: `${LASERS}/laserBlue10.png`, move: "guard" },
  empRaider: { laser: `${LASERS}/laserBlue08.png`, move: "weave" },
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
