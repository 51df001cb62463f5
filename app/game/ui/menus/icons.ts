/** The line icons of the menus. They take the colour of the surrounding text. */
import { html, svg, type TemplateResult } from "lit-html";

/**
 * Each shape is drawn for the 24 by 24 box that icon() sets up. The fragments need the svg tag,
 * because html would create the paths outside the SVG namespace and they wouldn't be drawn.
 * Segments such as "h.01" are dots: the line has almost no length, so the dot gets its size from
 * the stroke width, which some paths set themselves, for example 2.4 for the holes in the palette.
 * They rely on a line cap that reaches past the end of the line.
 */
const shapes = {
  play: svg`<path d="M7 4.5v15l12-7.5z"/>`,
  map: svg`<path d="M3.5 6.5 9 4l6 2.5L20.5 4v13.5L15 20l-6-2.5L3.5 20zM9 4v13.5M15 6.5V20"/>`,
  ship: svg`<path d="M12 3l2.5 8 6.5 5v2l-6.5-1.5L12 20l-2.5-3.5L3 18v-2l6.5-5z"/>`,
  bolt: svg`<path d="M13.5 3 5.5 13.5h6L10.5 21l8-10.5h-6z"/>`,
  palette: svg`<path d="M12 3.5a8.5 8.5 0 1 0 0 17c1.6 0 2-1.2 1.3-2.3-.9-1.4.2-2.7 1.7-2.7h2.5a3 3 0 0 0 3-3C20.5 7 16.7 3.5 12 3.5z"/><path d="M7.8 12h.01M9.5 8h.01M14 7.3h.01M17 10h.01" stroke-width="2.4"/>`,
  target: svg`<circle cx="12" cy="12" r="8"/><circle cx="12" cy="12" r="3.5"/><path d="M12 2v3M12 19v3M2 12h3M19 12h3"/>`,
  cart: svg`<path d="M3 4h2.5l2.2 10.5h10L20 7H6.2"/><path d="M9 19h.01M16.5 19h.01" stroke-width="2.8"/>`,
  globe: svg`<circle cx="12" cy="12" r="8.5"/><path d="M3.5 12h17M12 3.5c5 5.5 5 11.5 0 17-5-5.5-5-11.5 0-17z"/>`,
  trophy: svg`<path d="M7.5 4h9v6a4.5 4.5 0 0 1-9 0zM7.5 5.5H4c0 3.5 1.5 5 3.8 5.3M16.5 5.5H20c0 3.5-1.5 5-3.8 5.3M12 14.5V19M8.5 20h7"/>`,
  pilot: svg`<circle cx="12" cy="8.5" r="4"/><path d="M4.5 20c.6-4 3.5-6 7.5-6s6.9 2 7.5 6"/>`,
  gear: svg`<circle cx="12" cy="12" r="3"/><path d="M12 3v3M12 18v3M3 12h3M18 12h3M5.6 5.6l2.2 2.2M16.2 16.2l2.2 2.2M5.6 18.4l2.2-2.2M16.2 7.8l2.2-2.2"/>`,
  coin: svg`<circle cx="12" cy="12" r="8"/><path d="M12 7.5 15 12l-3 4.5L9 12z"/>`,
  chat: svg`<path d="M4 5h16v11h-9l-4.5 3.5V16H4zM8 9.5h8M8 12.5h5"/>`,
  leave: svg`<path d="M14 4.5H6v15h8M10.5 12H21M17.5 8.5 21 12l-3.5 3.5"/>`,
  power: svg`<path d="M12 3.5V12M7 6.5a7.5 7.5 0 1 0 10 0"/>`,
  hull: svg`<path d="M12 3.5l7.5 3v5c0 4.5-3 7.5-7.5 9-4.5-1.5-7.5-4.5-7.5-9v-5z"/>`,
  armor: svg`<path d="M12 3.5l7 4v9l-7 4-7-4v-9zM12 8l3.2 1.9v4.2L12 16l-3.2-1.9V9.9z"/>`,
  wrench: svg`<path d="M20 7a4.8 4.8 0 0 1-6.5 5.6L7 19.5a1.9 1.9 0 0 1-2.7-2.7L11 10.3A4.8 4.8 0 0 1 16.7 4l-3 3 .4 2.8 2.8.4z"/>`,
  missile: svg`<path d="M20.5 3.5c-5 0-8.5 2.5-11 6.5l5 5c4-2.5 6-6.5 6-11.5zM9.5 10 5 10.5l-1.5 3 4 .3M14.5 15l-.5 4.5-3 1.5-.5-4M7.5 16.5l-3.5 3.5"/>`,
  drone: svg`<path d="M12 8.5l3.5 3.5-3.5 3.5L8.5 12zM9.8 9.8 6.5 6.5M14.2 9.8l3.3-3.3M9.8 14.2l-3.3 3.3M14.2 14.2l3.3 3.3"/><circle cx="5.5" cy="5.5" r="2"/><circle cx="18.5" cy="5.5" r="2"/><circle cx="5.5" cy="18.5" r="2"/><circle cx="18.5" cy="18.5" r="2"/>`,
  radar: svg`<path d="M12 12 18 6M12 12h.01M20.5 12a8.5 8.5 0 1 1-8.5-8.5M16.5 12a4.5 4.5 0 1 1-4.5-4.5"/>`,
  check: svg`<path d="M5 12.5l4.5 4.5L19 7.5"/>`,
  lock: svg`<path d="M5.5 11h13v9.5h-13zM8 11V7.5a4 4 0 0 1 8 0V11M12 14.5v2.5"/>`,
  diamond: svg`<path d="M12 3l7 9-7 9-7-9z"/>`,
  star: svg`<path d="M12 3l2.6 6 6.4.6-4.8 4.3 1.4 6.4L12 17l-5.6 3.3 1.4-6.4L3 9.6l6.4-.6z"/>`,
  skull: svg`<path d="M8.5 20.5v-3.3C5.8 16 4 13.7 4 11a8 8 0 0 1 16 0c0 2.7-1.8 5-4.5 6.2v3.3zM12 18v2.5"/><path d="M9 11.5h.01M15 11.5h.01" stroke-width="3.6"/>`,
} as const;

/**
 * Derived from the keys above, so a new shape extends the type by itself, and renaming one makes
 * the type check fail wherever the old name is still used, as in the table of upgrade icons on the
 * Hangar page.
 */
export type IconName = keyof typeof shapes;

/**
 * The picture is hidden from screen readers, so a button or label needs text of its own next to
 * it, such as "Installed" beside the check mark. No width or height is set here, which leaves the
 * size to the style of the dv-icon class.
 */
export function icon(name: IconName): TemplateResult {
  return html`<svg class="dv-icon" viewBox="0 0 24 24" aria-hidden="true">${shapes[name]}</svg>`;
}
