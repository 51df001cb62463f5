/** The power-ups, one row each. */
import { isColorblind } from "../../../core/state/settings";

export interface PowerUpRow {
  id: "triple" | "magnet" | "shield" | "slow";
  name: string;
  /** Floats up when the player collects it. */
  shout: string;
  color: number;
  /** For colourblind players, who see danger in orange: a shade of blue. */
  colorblind: number;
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
  {
    id: "triple",
    name: "Triple shot",
    shout: "TRIPLE SHOT!",
    color: 0xff9b42,
    colorblind: 0x3d8bff,
    duration: 8000,
    weight: 0.3,
    icon: "⋔",
  },
  {
    id: "magnet",
    name: "Magnet",
    shout: "MAGNET!",
    color: 0xffd166,
    colorblind: 0xb8dcff,
    duration: 10_000,
    weight: 0.25,
    icon: "⊃",
  },
  {
    id: "shield",
    name: "Shield",
    shout: "SHIELD!",
    color: 0x49f5ff,
    colorblind: 0x49f5ff,
    duration: 30_000,
    weight: 0.25,
    icon: "⬡",
    left: "ON",
  },
  {
    id: "slow",
    name: "Slow meteors",
    shout: "SLOW VIRIZAS!",
    color: 0x57ff7a,
    colorblind: 0x7a9dff,
    duration: 6000,
    weight: 0.2,
    icon: "⇣",
  },
];

export const powerUpColor = ({ color, colorblind }: PowerUpRow) => (isColorblind() ? colorblind : color);

export const powerUp = (id: PowerUpId) => POWER_UPS.find((row) => row.id === id) as PowerUpRow;
