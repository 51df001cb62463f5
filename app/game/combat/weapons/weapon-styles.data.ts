/** How each gun's shots behave and what they leave behind: hit size, homing, recoil, muzzle light and smoke. */
import type { WeaponId } from "../../core/tables";

interface WeaponStyle {
  /** Hit radius of a shot. */
  radius: number;
  /** Share of the way to its target's direction that a shot turns in each step. */
  homing: number;
  /** Colour of flashes, damage numbers and sparks where it hits. */
  color: number;
  /** Colour of the muzzle flash. */
  exhaust: number;
  /** Light that the muzzle flash throws on the deck, size of its glow, and radius of its ring; 0 = no ring. */
  light: number;
  glow: number;
  ring: number;
  /** The puff of smoke at the muzzle: its colour, size, growth per step, and life in steps. */
  smoke: number;
  puffSize: number;
  puffGrowth: number;
  puffLife: number;
  /** Whether shots trail smoke. */
  hasSmokeTrail: boolean;
  /** Whether holding fire charges a stronger shot. */
  canCharge: boolean;
  /** How far the barrel slides back, 0 to 1, before the gun's level adds to it. */
  recoil: number;
  /** How long a phone vibrates with each volley, in ms; 0 = not at all. */
  vibrationMs: number;
}

const NORMAL = {
  radius: 0.2196,
  homing: 0.2475,
  light: 1.55,
  glow: 0.62,
  ring: 0,
  puffSize: 0.06,
  puffGrowth: 0.011,
  puffLife: 42,
  hasSmokeTrail: false,
  canCharge: false,
  recoil: 0.55,
  vibrationMs: 0,
};
const THIN = { ...NORMAL, radius: 0.1708, puffLife: 18 };
const WIDE = { ...NORMAL, radius: 0.2928 };

export const WEAPON_STYLES: Readonly<Record<WeaponId, WeaponStyle>> = {
  pulse: { ...NORMAL, color: 0x38bdf8, exhaust: 0xff9b42, smoke: 0x9ca3af, hasSmokeTrail: true },
  spark: { ...NORMAL, color: 0xffd166, exhaust: 0xff7a1a, smoke: 0xffd166 },
  rail: {
    ...THIN,
    color: 0xcfd8e3,
    exhaust: 0x49f5ff,
    ring: 0.16,
    smoke: 0x7dd3fc,
    canCharge: true,
    recoil: 1,
    vibrationMs: 24,
  },
  tri: { ...NORMAL, color: 0xeaf8ff, exhaust: 0xff9b42, smoke: 0xd1d5db },
  plasma: { ...WIDE, color: 0x34d399, exhaust: 0x57ff7a, smoke: 0x57ff7a },
  laser: { ...THIN, color: 0xff334d, exhaust: 0xff7a1a, smoke: 0xff4d4d },
  frost: { ...NORMAL, color: 0x9be7ff, exhaust: 0xdff8ff, smoke: 0xcffafe },
  solar: { ...NORMAL, color: 0xff9b42, exhaust: 0xff4d2e, smoke: 0xffa21a, ring: 0.16 },
  void: { ...NORMAL, color: 0x00e5c8, exhaust: 0x49f5ff, smoke: 0x00e5c8, vibrationMs: 18 },
  nova: {
    ...WIDE,
    homing: 0.32,
    color: 0xf8fafc,
    exhaust: 0xff7a1a,
    light: 2.8,
    glow: 0.95,
    ring: 0.26,
    smoke: 0x9ca3af,
    puffSize: 0.09,
    puffGrowth: 0.018,
    hasSmokeTrail: true,
    recoil: 1,
    vibrationMs: 30,
  },
};
