/** Summarizes the ship builder's loadout in four figures, for the pilot page. */
import { getShipBuilderLoadout } from "./ship-loadout";

/** `speed`, `damage` and `heat` are fractions (0.07 = +7 %), `armor` is in points. */
export interface BuilderStats {
  speed: number;
  armor: number;
  damage: number;
  heat: number;
  label: string;
}

/**
 * The order is shared by every row in PARTS and by the destructuring of the sum, so changing it
 * means changing all of them.
 */
type Figures = readonly [speed: number, armor: number, damage: number, heat: number];

const BODIES: Readonly<Record<string, string>> = {
  sleek: "Sleek body: faster movement",
  heavy: "Heavy body: more armor and impact",
  delta: "Delta body: balanced damage frame",
  carrier: "Carrier body: safer heat and armor",
};

/**
 * The outer keys are also the loadout properties that get read, so a new kind of part counts as
 * soon as its table is added here.
 */
const PARTS: Readonly<Record<string, Readonly<Record<string, Figures>>>> = {
  body: {
    sleek: [0.07, 0, 0, 0],
    heavy: [-0.06, 16, 0.05, 0],
    delta: [0.03, 6, 0.08, -0.02],
    carrier: [-0.03, 22, 0, -0.06],
  },
  wings: {
    short: [0.02, 0, 0, 0],
    wide: [-0.02, 8, 0.03, 0],
    split: [0.04, 0, 0.02, 0.02],
    ring: [-0.01, 12, 0, -0.05],
  },
  engine: {
    ion: [0.03, 0, 0, -0.02],
    solar: [0.02, 0, 0.05, 0.05],
    void: [0.04, 0, 0.02, -0.03],
    toxic: [0.01, 0, 0.04, 0],
  },
  effect: {
    clean: [0, 0, 0, 0],
    halo: [0, 8, 0, -0.03],
    pulse: [0, 0, 0.06, 0.03],
    cloak: [0.06, -4, 0, 0],
  },
};

/** Adds up the figures of all parts. Unknown parts count as zero. */
export function getBuilderStats(loadout: Record<string, unknown> = getShipBuilderLoadout()): BuilderStats {
  // Own keys only: a plain lookup of "toString" would find the inherited function instead of
  // nothing. A missing id becomes "undefined", which has no row either.
  const chosen = <Row>(table: Readonly<Record<string, Row>>, id: unknown) =>
    Object.hasOwn(table, String(id)) ? table[String(id)] : undefined;
  const sum = [0, 0, 0, 0];
  for (const [kind, rows] of Object.entries(PARTS)) {
    // Adds column by column. For heavy, ring, ion and halo, armor is 16 + 12 + 0 + 8 = 36.
    for (const [i, figure] of (chosen(rows, loadout[kind]) ?? []).entries()) sum[i] = (sum[i] ?? 0) + figure;
  }
  const [speed = 0, armor = 0, damage = 0, heat = 0] = sum;
  // The label depends on the body alone and falls back separately from the figures, so a body
  // listed only in PARTS would count but read "Standard body".
  return { speed, armor, damage, heat, label: chosen(BODIES, loadout.body) ?? "Standard body" };
}
