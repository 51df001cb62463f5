/** The icons on the checkpoint's cards. Each card gets one by keywords in its text. */
import { html, svg, type TemplateResult } from "lit-html";

/**
 * `COLORS` and `STROKES` must each have an entry for every name here, or the code doesn't compile.
 * `KEYWORDS` isn't checked that way: apart from the fallback "star", a name without a row there is
 * never picked.
 */
type ChoiceIcon = "shield" | "bolt" | "drone" | "wrench" | "target" | "coin" | "cool" | "speed" | "star";

/** The first row with a matching keyword wins. */
const KEYWORDS: readonly (readonly [ChoiceIcon, readonly string[]])[] = [
  ["drone", ["drone"]],
  ["wrench", ["carrier", "repair", "patch", "bulkhead", "integrity"]],
  ["coin", ["coin", "salvage", "magnet", "credit", "reward"]],
  ["cool", ["cool", "heat", "cast", "cooldown", "storm"]],
  ["shield", ["hull", "armor", "shield", "ablative", "survival", "plating", "safe"]],
  ["target", ["target", "elite", "hunt", "boss", "crit"]],
  ["speed", ["speed", "thrust", "dash", "drift"]],
  ["bolt", ["damage", "reactor", "laser", "missile", "weapon", "fire", "mastery", "overcharge"]],
];

/**
 * Keywords match anywhere, even inside a longer word: "Broadcast" contains "cast" and gets "cool".
 * Row order settles ties, so "Repair drone" gets "drone", although "repair" is in the next row.
 */
export function iconFor(text: string): ChoiceIcon {
  // The keywords are all lower case, and a new one must be too, or it could never match.
  const lower = text.toLowerCase();
  // Without a match, as for an empty text, `find` gives undefined and the star is used.
  return KEYWORDS.find(([, words]) => words.some((word) => lower.includes(word)))?.[0] ?? "star";
}

/**
 * Set as the CSS `color` of the whole icon, which its path inherits.
 */
const COLORS: Readonly<Record<ChoiceIcon, string>> = {
  shield: "#62e6ae",
  bolt: "#ffc857",
  drone: "#49e2ff",
  wrench: "#ff9b6a",
  target: "#ff6b6b",
  coin: "#ffd34f",
  cool: "#9be7ff",
  speed: "#c4a7ff",
  star: "#eaf6ff",
};

/** SVG paths in a 64 × 64 view box. */
const STROKES: Readonly<Record<ChoiceIcon, string>> = {
  shield: "M32 8 52 15v16c0 12-8 20-20 25C20 51 12 43 12 31V15Z",
  bolt: "M36 7 15 37h15l-3 20 22-31H33Z",
  drone:
    "M32 24a8 8 0 1 1 0 16 8 8 0 0 1 0-16M26 26 18 18M38 26l8-8M26 38l-8 8M38 38l8 8" +
    "M14 8a6 6 0 1 1 0 12 6 6 0 0 1 0-12M50 8a6 6 0 1 1 0 12 6 6 0 0 1 0-12" +
    "M14 44a6 6 0 1 1 0 12 6 6 0 0 1 0-12M50 44a6 6 0 1 1 0 12 6 6 0 0 1 0-12",
  wrench: "M53 18a13 13 0 0 1-17 16L19 52a5.6 5.6 0 0 1-8-8l18-17A13 13 0 0 1 45 10l-8 8 1 8 8 1Z",
  target: "M32 13a19 19 0 1 1 0 38 19 19 0 0 1 0-38M32 24a8 8 0 1 1 0 16 8 8 0 0 1 0-16M32 6v9M32 49v9M6 32h9M49 32h9",
  coin: "M32 9a23 23 0 1 1 0 46 23 23 0 0 1 0-46M40 25c-2-4-15-5-15 2 0 8 15 3 15 11 0 7-14 6-16 1M32 16v5M32 43v5",
  cool: "M32 7v50M10.4 19.5 53.6 44.5M53.6 19.5 10.4 44.5M25 12l7 7 7-7M25 52l7-7 7 7",
  speed: "M8 20h24M5 32h28M8 44h24M39 15l17 17-17 17",
  star: "m32 8 7.4 15.8 17.1 2.2-12.6 12 3.2 17.2L32 46.8l-15.1 8.4 3.2-17.2L7.5 26l17.1-2.2Z",
};

export function drawIcon(icon: ChoiceIcon): TemplateResult {
  // The path needs the `svg` tag: a nested `html` template would create it as an unknown HTML
  // element, which draws nothing.
  return html`<svg class="choice-icon" viewBox="0 0 64 64" aria-hidden="true" style="color: ${COLORS[icon]}">
    ${svg`<path d=${STROKES[icon]} />`}
  </svg>`;
}
