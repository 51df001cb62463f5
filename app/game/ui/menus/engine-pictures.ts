/** SVG drawings of the engine looks for the shop: a ship from above, with what the look adds to it. */
import { html, svg, type TemplateResult } from "lit-html";
import type { CosmeticRow } from "../../core/tables";

/** A flame that starts at a nozzle. */
const flame = (x: number, y: number, width: number, length: number) => svg`<path class="flame"
  d="M${x - width / 2} ${y}h${width}q${width / 4} ${length / 3} ${-width / 2} ${length}q${-0.75 * width} ${(-2 * length) / 3} ${-width / 2} ${-length}z"/>`;

const HULL = "M60 6 66 30 70 44 100 62v7L71 64 67 72H53L49 64 20 69v-7L50 44 54 30z";

const PICTURES: Readonly<Record<CosmeticRow["trail"], unknown>> = {
  single: flame(60, 72, 11, 36),
  twin: [flame(55, 72, 8, 34), flame(65, 72, 8, 34), flame(28, 67, 5, 18), flame(92, 67, 5, 18)],
  ring: [
    flame(60, 72, 11, 32),
    svg`<ellipse class="ring" cx="60" cy="44" rx="52" ry="40"/><circle class="light" cx="60" cy="32" r="4"/>`,
  ],
  crown: [
    flame(60, 72, 9, 38),
    flame(51, 70, 6, 28),
    flame(69, 70, 6, 28),
    flame(40, 66, 5, 19),
    flame(80, 66, 5, 19),
    svg`<path class="plates" d="M60 12 65 32 60 40 55 32zM49 47 47 61 26 65zM71 47 73 61 94 65zM54 45h12l-2 22h-8z"/>`,
  ],
};

export function enginePicture(trail: CosmeticRow["trail"]): TemplateResult {
  return html`<svg class="dv-trail" viewBox="0 0 120 112" aria-hidden="true">
    <path class="hull" d=${HULL} />
    ${PICTURES[trail]}
  </svg>`;
}
