/** The colours that a player paints their ship in, each as "#rrggbb". */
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

/** Turns a stored value into valid colours, in lower case. Replaces invalid ones with the defaults. */
export function normalizeShipColors(value: unknown): ShipColors {
  const stored: Partial<Record<string, unknown>> = value !== null && typeof value === "object" ? value : {};
  const pick = (part: keyof ShipColors) => {
    const colour = stored[part];
    return typeof colour === "string" && /^#[0-9a-f]{6}$/i.test(colour)
      ? colour.toLowerCase()
      : SHIP_COLOR_DEFAULTS[part];
  };
  return { frame: pick("frame"), wings: pick("wings"), trail: pick("trail") };
}
