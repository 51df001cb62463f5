/** What each weapon's shots are to the fight: their reach, the colours of their hits, and the muzzle's flash. */

export interface WeaponStyle {
  /** Hit radius of a shot. */
  radius: number;
  /** Colour of flashes, numbers and sparks where it hits. */
  color: number;
  /** Colour of the muzzle's flash, and of the puff that a shot leaves there. */
  exhaust: number;
  smoke: number;
  /** Light that the muzzle throws on the deck. */
  light: number;
  /** Size of the muzzle's glow. */
  glow: number;
  /** Radius of the muzzle's ring; 0 = none. */
  ring: number;
}

const [THIN, PLAIN, WIDE] = [0.1708, 0.2196, 0.2928];

const style = (
  radius: number,
  color: number,
  exhaust: number,
  smoke: number,
  ring = 0,
  light = 1.55,
  glow = 0.62,
): WeaponStyle => ({ radius, color, exhaust, smoke, ring, light, glow });

const WEAPON_STYLES: Readonly<Record<string, WeaponStyle>> = {
  pulse: style(PLAIN, 0x38bdf8, 0xff9b42, 0x9ca3af),
  spark: style(PLAIN, 0xffd166, 0xff7a1a, 0xffd166),
  rail: style(THIN, 0xcfd8e3, 0x49f5ff, 0x7dd3fc, 0.16),
  tri: style(PLAIN, 0xeaf8ff, 0xff9b42, 0xd1d5db),
  plasma: style(WIDE, 0x34d399, 0x57ff7a, 0x57ff7a),
  laser: style(THIN, 0xff334d, 0xff7a1a, 0xff4d4d),
  frost: style(PLAIN, 0x9be7ff, 0xdff8ff, 0xcffafe),
  solar: style(PLAIN, 0xff9b42, 0xff4d2e, 0xffa21a, 0.16),
  void: style(PLAIN, 0x00e5c8, 0x49f5ff, 0x00e5c8),
  nova: style(WIDE, 0xf8fafc, 0xff7a1a, 0x9ca3af, 0.26, 2.8, 0.95),
};

export const styleOf = (weaponId: string) => WEAPON_STYLES[weaponId] ?? (WEAPON_STYLES.pulse as WeaponStyle);
