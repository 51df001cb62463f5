/** What each weapon's shots look like, as small drawings of light that fly to the right. */
import { html, svg, type TemplateResult } from "lit-html";

/** A bolt from x to x + length: its tail fades, its head is white. */
const bolt = (x: number, y: number, length: number, width: number) => svg`
  <path d="M${x} ${y}h${length}" stroke-width=${width} opacity=".22"/>
  <path d="M${x + length * 0.35} ${y}h${length * 0.65}" stroke-width=${width} opacity=".4"/>
  <path d="M${x + length * 0.62} ${y}h${length * 0.38}" stroke-width=${width}/>
  <path d="M${x + length * 0.75} ${y}h${length * 0.24}" stroke-width=${width * 0.45} stroke="white"/>`;

/**
 * The pairs after the first are implied line-tos, so chevron(28) runs from 28,16 to its tip at
 * 43,30 and back to 28,44. The tip lies at half the height of the 60 high view box.
 */
const chevron = (x: number) => svg`<path d="M${x} 16 ${x + 15} 30 ${x} 44" stroke-width="5"/>`;

/**
 * The outline lies around the origin, so the shard turns about its own middle before it is moved
 * into place. Positive turns are clockwise: the lower frost shards point down, the upper ones up.
 */
const shard = (x: number, y: number, turn: number) =>
  svg`<path transform="translate(${x} ${y}) rotate(${turn})" d="M-13 0 0-3.5 15 0 0 3.5z" fill="currentColor" fill-opacity=".55" stroke-width="1.2"/>`;

/**
 * The arms reach 10 units times `size`, so star(98, 30, 1.5) spans 15 to 45 in height. The
 * outline's width scales along with it.
 */
const star = (x: number, y: number, size: number) => svg`<path transform="translate(${x} ${y}) scale(${size})"
  d="M0-10 2.2-2.2 10 0 2.2 2.2 0 10-2.2 2.2-10 0-2.2-2.2z" fill="white" stroke-width="1.5"/>`;

/**
 * A value is one template or a list of them, and lit-html renders both. Later parts paint over
 * earlier ones: the ball of `plasma` must follow its bolt, whose head it covers. Parts need the
 * `svg` tag, since `html` would not create them as SVG elements.
 */
const pictures: Readonly<Record<string, unknown>> = {
  pulse: [bolt(14, 22, 46, 6), bolt(52, 38, 46, 6)],
  spark: [
    bolt(6, 18, 22, 3),
    bolt(36, 26, 22, 3),
    bolt(20, 36, 22, 3),
    bolt(66, 20, 22, 3),
    bolt(56, 40, 22, 3),
    bolt(88, 31, 22, 3),
  ],
  rail: [
    bolt(4, 30, 110, 4),
    svg`<ellipse cx="42" cy="30" rx="4" ry="13" stroke-width="1.2" opacity=".5"/><ellipse cx="76" cy="30" rx="5" ry="18" stroke-width="1.2" opacity=".8"/>`,
  ],
  tri: [chevron(28), chevron(52), chevron(76)],
  plasma: [
    bolt(16, 30, 62, 12),
    svg`<circle cx="80" cy="30" r="15" fill="currentColor" stroke="none"/><circle cx="83" cy="28" r="7" fill="white" stroke="none"/>`,
  ],
  laser: svg`<path d="M0 30h120" stroke-width="9" opacity=".35"/><path d="M0 30h120" stroke-width="4"/><path d="M0 30h120" stroke-width="1.5" stroke="white"/>`,
  frost: [
    shard(24, 30, 0),
    shard(54, 21, -12),
    shard(54, 40, 12),
    shard(90, 11, -22),
    shard(94, 30, 0),
    shard(90, 49, 22),
  ],
  solar: [bolt(12, 19, 88, 9), bolt(12, 41, 88, 9)],
  void: [
    bolt(10, 30, 62, 5),
    svg`<path d="M58 30 80 14l26 16-26 16z" fill="#05060f" stroke-width="2.5"/><path d="M80 14v32M58 30h48" stroke-width="1" opacity=".6"/>`,
  ],
  nova: [
    bolt(8, 14, 52, 4),
    bolt(30, 30, 60, 4),
    bolt(8, 46, 52, 4),
    star(66, 14, 0.9),
    star(98, 30, 1.5),
    star(66, 46, 0.9),
  ],
};

/**
 * A shape without a drawing gets that of `pulse`.
 */
export function shotPicture(shape: string): TemplateResult {
  return html`<svg class="dv-shot" viewBox="0 0 120 60" aria-hidden="true">
    ${pictures[shape] ?? pictures.pulse}
  </svg>`;
}
