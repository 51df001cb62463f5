/** SVG drawings of each weapon's shots for the Weapons page. The shots fly to the right. */
import { html, svg, type TemplateResult } from "lit-html";
import type { WeaponId } from "../../core/tables";

/** A bolt with a fading tail and a white tip. `x` is the end of the tail. */
const bolt = (x: number, y: number, length: number, width: number) => svg`
  <rect class="tail" x=${x} y=${y - width / 2} width=${length} height=${width} rx=${width / 2}/>
  <rect x=${x + length * 0.76} y=${y - width / 4} width=${length * 0.2} height=${width / 2} rx=${width / 4} fill="white" stroke="none"/>`;

/**
 * The tip is 15 to the right of `x`, at half the height of the 60 high picture.
 */
const chevron = (x: number) => svg`<path d="M${x} 16 ${x + 15} 30 ${x} 44" stroke-width="5"/>`;

/**
 * Drawn around its own origin, so that it is first turned in place and then moved to `x`, `y`.
 * `turn` is in degrees, clockwise: -22 points the tip up and to the right.
 */
const shard = (x: number, y: number, turn: number) => svg`<path transform="translate(${x} ${y}) rotate(${turn})"
  d="M-13 0 0-3.5 15 0 0 3.5z" fill="currentColor" fill-opacity=".55" stroke-width="1.2"/>`;

/**
 * The points reach 10 from the centre before scaling, so a size of 1.5 makes that 15. The outline
 * is scaled too.
 */
const star = (x: number, y: number, size: number) => svg`<path transform="translate(${x} ${y}) scale(${size})"
  d="M0-10 2.2-2.2 10 0 2.2 2.2 0 10-2.2 2.2-10 0-2.2-2.2z" fill="white" stroke-width="1.5"/>`;

/**
 * Later shapes cover earlier ones, so heads and stars come after their bolts: the plasma bolt ends
 * at x = 84, inside the ball around 82. The Record type demands an entry for each weapon.
 */
const pictures: Readonly<Record<WeaponId, unknown>> = {
  pulse: [bolt(8, 21, 52, 6), bolt(54, 39, 52, 6)],
  spark: [
    bolt(6, 18, 24, 3),
    bolt(36, 26, 24, 3),
    bolt(20, 36, 24, 3),
    bolt(66, 20, 24, 3),
    bolt(56, 41, 24, 3),
    bolt(88, 31, 24, 3),
  ],
  rail: [
    bolt(4, 30, 112, 4),
    svg`<g stroke-width="1.2"><ellipse cx="46" cy="30" rx="4" ry="13" opacity=".5"/><ellipse cx="80" cy="30" rx="5" ry="18"/></g>`,
  ],
  tri: [chevron(28), chevron(52), chevron(76)],
  plasma: [
    bolt(14, 30, 70, 12),
    svg`<g stroke="none"><circle cx="82" cy="30" r="15" fill="currentColor"/><circle cx="86" cy="27" r="6" fill="white"/></g>`,
  ],
  laser: svg`<path d="M0 30h120" stroke-width="9" opacity=".35"/><path d="M0 30h120" stroke-width="4"/>
    <path d="M0 30h120" stroke-width="1.5" stroke="white"/>`,
  frost: [
    shard(24, 30, 0),
    shard(54, 21, -12),
    shard(54, 40, 12),
    shard(90, 11, -22),
    shard(94, 30, 0),
    shard(90, 49, 22),
  ],
  solar: [bolt(8, 19, 98, 9), bolt(8, 41, 98, 9)],
  void: [
    bolt(6, 30, 66, 5),
    svg`<path d="M58 30 80 14l26 16-26 16z" fill="#05060f" stroke-width="2.5"/><path d="M80 14v32M58 30h48" opacity=".6"/>`,
  ],
  nova: [
    bolt(4, 14, 60, 4),
    bolt(26, 30, 70, 4),
    bolt(4, 46, 60, 4),
    star(66, 14, 0.9),
    star(98, 30, 1.5),
    star(66, 46, 0.9),
  ],
};

/**
 * Ids are shared by the whole document, so the gradient's id contains the weapon. With one common
 * id, the tails of several pictures would all refer to the same gradient and take its colour.
 */
export function shotPicture(gun: WeaponId): TemplateResult {
  const tail = `shot-tail-${gun}`;
  return html`<svg class="dv-shot" viewBox="0 0 120 60" aria-hidden="true" style="--tail: url(#${tail})">
    <linearGradient id=${tail}>
      <stop stop-color="currentColor" stop-opacity="0" />
      <stop offset="0.85" stop-color="currentColor" />
    </linearGradient>
    ${pictures[gun]}
  </svg>`;
}
