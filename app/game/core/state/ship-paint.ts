/** The paint of the pilot's ship, as the record holds it. */

/** The pilot's paint as "#rrggbb". */
export interface ShipColors {
  frame: string;
  wings: string;
  trail: string;
}

export const SHIP_COLOR_DEFAULTS: Readonly<ShipColors> = Object.freeze({
  frame: "#eaf8ff",
  wings: "#49f5ff",
  trail: "#49f5ff",
});

/** The ship's three colours, each "#rrggbb" in lower case. */
export function normalizeShipColors(value: unknown): ShipColors {
  const given: Partial<Record<string, unknown>> = value !== null && typeof value === "object" ? value : {};
  const pick = (part: keyof ShipColors) => {
    const colour = given[part];
    return typeof colour === "string" && /^#[0-9a-f]{6}$/i.test(colour)
      ? colour.toLowerCase()
      : SHIP_COLOR_DEFAULTS[part];
  };
  return { frame: pick("frame"), wings: pick("wings"), trail: pick("trail") };
}
