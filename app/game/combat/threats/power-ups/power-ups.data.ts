/** The power-ups, one row each. */
export interface PowerUpRow {
  id: "triple" | "magnet" | "shield" | "slow";
  name: string;
  /** Floats up when the player collects it. */
  shout: string;
  color: number;
  /** How long it lasts, in ms of fighting. */
  duration: number;
  /** Its share of all capsules. */
  weight: number;
  icon: string;
  /** Shown in its chip instead of the remaining seconds. */
  left?: string;
}

export type PowerUpId = PowerUpRow["id"];

export const POWER_UPS: readonly PowerUpRow[] = [
  { id: "triple", name: "Triple shot", shout: "TRIPLE SHOT!", color: 0xff9b42, duration: 8000, weight: 0.3, icon: "⋔" },
  { id: "magnet", name: "Magnet", shout: "MAGNET!", color: 0xffd166, duration: 10_000, weight: 0.25, icon: "⊃" },
  {
    id: "shield",
    name: "Shield",
    shout: "SHIELD!",
    color: 0x49f5ff,
    duration: 30_000,
    weight: 0.25,
    icon: "⬡",
    left: "ON",
  },
  { id: "slow", name: "Slow meteors", shout: "SLOW VIRIZAS!", color: 0x57ff7a, duration: 6000, weight: 0.2, icon: "⇣" },
];

export const powerUp = (id: PowerUpId) => POWER_UPS.find((row) => row.id === id) as PowerUpRow;
