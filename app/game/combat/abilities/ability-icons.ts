/** The icons on the ability's button, for a 24 × 24 view box. */
import { svg } from "lit-html";

/**
 * Holds ready-made line drawings, which the ability card looks up by name and places inside its
 * own `<svg>` element. They use lit's `svg` tag because `html` would create the shapes outside the
 * SVG namespace, where they wouldn't be drawn. No shape sets a fill or stroke, so the look comes
 * from the styles around it.
 */
export const ABILITY_ICONS = {
  missiles: svg`<path d="M3 21l3.5-3.5M3 16.5l2-2M7.5 21l2-2M8 13.5 15.5 6c1.6-1.6 3.4-2.3 5-2.5-.2 1.6-.9 3.4-2.5 5L10.5 16zM17 3.5h3.5V7"/>`,
  shield: svg`<path d="M12 3l7.5 3v5.5c0 4.5-3 7.8-7.5 9.5-4.5-1.7-7.5-5-7.5-9.5V6zM8.5 11.8l2.5 2.5 4.5-5"/>`,
  flame: svg`<path d="M12.5 3c.8 3.5 5.5 5.5 5.5 11a6 6 0 0 1-12 0c0-2.5 1.2-4.3 2.5-5.5.3 1.5 1 2.3 2 2.8C10 8 10.5 5 12.5 3z"/>`,
  orbit: svg`<circle cx="12" cy="12" r="3"/><ellipse cx="12" cy="12" rx="9.5" ry="4" transform="rotate(-25 12 12)"/>`,
  nova: svg`<circle cx="12" cy="12" r="3.5"/><path d="M12 2.5V6M12 18v3.5M2.5 12H6M18 12h3.5M5.3 5.3l2.4 2.4M16.3 16.3l2.4 2.4M5.3 18.7l2.4-2.4M16.3 7.7l2.4-2.4"/>`,
  drones: svg`<circle cx="12" cy="12" r="2.4"/><circle cx="5.5" cy="6" r="2"/><circle cx="18.5" cy="6" r="2"/><circle cx="12" cy="20" r="2"/><path d="M7 7.4l3.1 2.9M17 7.4l-3.1 2.9M12 14.4V18"/>`,
  vortex: svg`<path d="M12 12a1.5 1.5 0 0 1 1.5 1.5c0 2-3.5 2.5-5 0-1.8-3 .5-6.5 4-6.5 4 0 6.3 3.3 6 7-.3 4-4 6.5-8 6-4.5-.6-7-4.5-6.5-8.5C4.5 7 8 4 12.5 3.5"/>`,
  sun: svg`<circle cx="12" cy="13" r="4"/><path d="M12 9V2M3 13h2.5M18.5 13H21M5.5 19.5l1.8-1.8M18.5 19.5l-1.8-1.8"/>`,
  phase: svg`<path d="M10 3.5c-4.5 5-4.5 12 0 17M14.5 3.5c-4.5 5-4.5 12 0 17M16 8l4 4-4 4"/>`,
} as const;

/**
 * Derived from the keys, so an ability that names an icon without a drawing fails the type check.
 */
export type AbilityIcon = keyof typeof ABILITY_ICONS;
