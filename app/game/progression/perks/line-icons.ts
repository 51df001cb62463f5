/** The line icons of perks and events, as SVG in a 24 × 24 view box. */
import { html, svg, type TemplateResult } from "lit-html";

/**
 * The `svg` tag makes lit create these fragments as SVG elements; with `html` they would be
 * unknown HTML elements and draw nothing. The shapes set no stroke or fill, so their look comes
 * from the styles around them.
 */
const DRAWINGS = {
  bolt: svg`<path d="M13.5 2.5 5 13.5h6l-1.5 8L18.5 10h-6z"/>`,
  rate: svg`<path d="M3 7h8M2 12h12M3 17h8M14 6l6.5 6-6.5 6"/>`,
  twin: svg`<path d="M6 21V7l2-4 2 4v14zM14 21V7l2-4 2 4v14zM4 21h16"/>`,
  bounce: svg`<path d="M2.5 5 9 18l5-10 4 6.5"/><circle cx="19.3" cy="17" r="2.4"/>`,
  pierce: svg`<path d="M2 12h18M15.5 7.5 20.5 12l-5 4.5M10 3v5.5M10 15.5V21"/>`,
  crit: svg`<circle cx="12" cy="12" r="6.5"/><circle cx="12" cy="12" r="1.2"/><path d="M12 2v5M12 17v5M2 12h5M17 12h5"/>`,
  wave: svg`<circle cx="12" cy="12" r="2.2"/><path d="M7.2 7a7 7 0 0 0 0 10M16.8 7a7 7 0 0 1 0 10M4 3.8a11.6 11.6 0 0 0 0 16.4M20 3.8a11.6 11.6 0 0 1 0 16.4"/>`,
  drone: svg`<path d="M12 3.5 15 15H9zM9.6 12.5 2.5 17l7.3-.4M14.4 12.5l7.1 4.5-7.3-.4M12 18v3"/>`,
  wrench: svg`<path d="M20.5 7.2a5.2 5.2 0 0 1-7 6.2l-7 7.1a2.1 2.1 0 0 1-3-3l7.1-7a5.2 5.2 0 0 1 6.2-7l-3 3 .7 3 3 .7z"/>`,
  shield: svg`<path d="M12 2.8 19.5 6v5.5c0 4.7-3 7.9-7.5 9.7-4.5-1.8-7.5-5-7.5-9.700V6z"/>`,
  coin: svg`<circle cx="12" cy="12" r="9"/><path d="M15 8.800C13.8 7 9 7.2 9 9.800c0 3 6 1.5 6 4.5 0 2.6-4.8 2.8-6 1M12 5.800v2M12 16.200v2"/>`,
  magnet: svg`<path d="M4.5 4v8a7.5 7.5 0 0 0 15 0V4h-4.500v8a3 3 0 0 1-6 0V4zM4.5 8H9M15 8h4.5"/>`,
  frost: svg`<path d="M12 2.500v19M3.8 7.200l16.4 9.600M3.8 16.800l16.4-9.600M9.5 4 12 6.3 14.5 4M9.5 20l2.5-2.3 2.5 2.3"/>`,
  heart: svg`<path d="M12 20.500C5 15.5 2.8 12 2.8 8.500a4.7 4.7 0 0 1 9.2-1.4 4.7 4.7 0 0 1 9.2 1.400c0 3.5-2.2 7-9.2 12z"/>`,
  meteors: svg`<circle cx="7" cy="17" r="3"/><circle cx="16.5" cy="12.5" r="2.2"/><path d="M9.5 14.5 15 3.500M18.3 10.8 21.5 4"/>`,
  crate: svg`<path d="M12 2.8 20 7v10l-8 4.200L4 17V7zM4 7l8 4.200L20 7M12 11.200v10"/>`,
};

/**
 * Derived from the drawings, so a new entry can be used at once and a misspelled name in a perk's
 * row doesn't compile.
 */
export type LineIcon = keyof typeof DRAWINGS;

/**
 * The outer element can use `html`, because the HTML parser switches to SVG at the `<svg>` tag.
 * The icon is hidden from screen readers, so the element around it has to carry the name, as the
 * perk chips do with their title.
 */
export function lineIcon(name: LineIcon): TemplateResult {
  return html`<svg class="line-icon" viewBox="0 0 24 24" aria-hidden="true">${DRAWINGS[name]}</svg>`;
}
