/** The sector bosses: names, colours, shots and hulls. */
import type { HeroId } from "./ships.data";

/**
 * A union instead of a plain string, so that a misspelled pattern in a row below fails to compile.
 * It is chosen separately from the rig: "rail" comes with "broadside" in one row and with "lance"
 * in another.
 */
export type BossProjectile = "rail" | "flare" | "orb" | "split" | "spiral" | "saw" | "missile" | "crystal" | "pulse";

/** Extra parts on the hull. */
export type BossRig =
  "broadside" | "halo" | "pods" | "lance" | "fangs" | "vanes" | "disc" | "missileRack" | "carrier" | "spines";

/**
 * A profile doesn't name its HD hull. That is paired by position in `HD_BOSS_HULLS`, so inserting
 * or moving a row also changes which hull the bosses after it get.
 */
export interface BossProfile {
  name: string;
  /** Colour of the hull. */
  hull: number;
  /**
   * Colours are numbers in the form 0xRRGGBB: 0x28d7ff is red 0x28, green 0xd7 and blue 0xff.
   */
  accent: number;
  secondary: number;
  /** Pattern and look of its shots. */
  projectile: BossProjectile;
  /** Size factor. */
  scale: number;
  rig: BossRig;
}

/**
 * Builds a profile from positional arguments, which keeps each boss on one line. The three colours
 * are all plain numbers, so the compiler can't notice if two are swapped: the order must stay
 * hull, accent, secondary. The first row, for example, gives hull 0x0e2f4d, accent 0x28d7ff,
 * secondary 0xf7fbff and scale 1.28. There are 24 rows and 8 HD hulls, so the hulls repeat exactly
 * three times before the bosses start again; the ninth boss, Arctic Carrier, is back at "void".
 */
const boss = (
  name: string,
  hull: number,
  accent: number,
  secondary: number,
  projectile: BossProjectile,
  scale: number,
  rig: BossRig,
): BossProfile => ({ name, hull, accent, secondary, projectile, scale, rig });

/** By sector. After the last row they start again. */
export const BOSS_SECTOR_PROFILES: readonly BossProfile[] = [
  boss("Azure Dreadnought", 0x0e2f4d, 0x28d7ff, 0xf7fbff, "rail", 1.28, "broadside"),
  boss("Solar Bastion", 0x50300a, 0xffa21a, 0xffe066, "flare", 1.2, "halo"),
  boss("Verdant Reaver", 0x17381f, 0x57ff7a, 0xc7ff6b, "orb", 1.16, "pods"),
  boss("Steel Spearhead", 0x273844, 0xcfe8ff, 0x6fb6ff, "rail", 1.1, "lance"),
  boss("Crimson Interceptor", 0x4a1010, 0xff4d2e, 0xffb347, "split", 1.24, "fangs"),
  boss("Corsair Bloom", 0x263018, 0xd8ff57, 0x34d399, "spiral", 1.08, "vanes"),
  boss("Eclipse Raider", 0x111a20, 0xffd166, 0x7dd3fc, "saw", 1.04, "disc"),
  boss("Copper Juggernaut", 0x5a2c12, 0xff7a1a, 0xffcf4a, "missile", 1.18, "missileRack"),
  boss("Arctic Carrier", 0x1f4f67, 0x9be7ff, 0xffffff, "crystal", 1.16, "carrier"),
  boss("Obsidian Command", 0x0b1218, 0x00e5c8, 0xffd166, "pulse", 1.18, "spines"),
  boss("Cargo Leviathan", 0x35424a, 0xffb347, 0x9be7ff, "missile", 1.16, "missileRack"),
  boss("Carrier Monarch", 0x172a3a, 0x6fb6ff, 0xffe066, "split", 1.18, "carrier"),
  boss("P189 Raider", 0x203a2a, 0x57ff7a, 0xffcf4a, "orb", 1.12, "pods"),
  boss("P189A Bulwark", 0x4a3218, 0xff8a2d, 0xcfe8ff, "flare", 1.16, "halo"),
  boss("Ranger Sovereign", 0x11343f, 0x00e5c8, 0x9be7ff, "crystal", 1.2, "lance"),
  boss("Shuttle Warden", 0x3f4f5a, 0xeaf8ff, 0x28d7ff, "rail", 1.08, "broadside"),
  boss("Shuttle Aegis", 0x1f3a2c, 0xc7ff6b, 0x34d399, "pulse", 1.1, "spines"),
  boss("Spectre Talon", 0x141d22, 0xff4d2e, 0xffe066, "saw", 1.12, "fangs"),
  boss("Spectre Maw", 0x26313a, 0x7dd3fc, 0xff7a1a, "spiral", 1.14, "disc"),
  boss("Titan Freighter", 0x4c3a22, 0xffcf4a, 0xffffff, "flare", 1.24, "broadside"),
  boss("Deep Carrier", 0x0e242e, 0x34d399, 0x9be7ff, "orb", 1.22, "pods"),
  boss("Iron Spectre", 0x2f3842, 0xcfe8ff, 0xffb347, "rail", 1.15, "lance"),
  boss("Solar Ranger", 0x46310d, 0xffa21a, 0xffe066, "missile", 1.2, "missileRack"),
  boss("Cyan Corsair", 0x0c2f35, 0x28d7ff, 0xf4ff6a, "split", 1.16, "vanes"),
];

/** The hulls of the bosses above, in the same order. After the last one they start again. */
export const HD_BOSS_HULLS: readonly HeroId[] = [
  "void",
  "miner",
  "phantom",
  "knight",
  "plasma",
  "void",
  "miner",
  "phantom",
];
