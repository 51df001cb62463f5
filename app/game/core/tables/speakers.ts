/** The four characters of the story, and their portraits. */
import { html, svg, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import type { Speaker, StoryLine } from "./";

interface SpeakerRow {
  name: string;
  role: string;
  color: string;
  /** Background of the portrait. */
  dark: string;
  /** The text is shown with a glitch effect. */
  glitch?: boolean;
  /** SVG paths in a 48 × 48 square. Lines have the speaker's colour by default. */
  face: TemplateResult;
}

export const SPEAKERS: Readonly<Record<Speaker, SpeakerRow>> = {
  C: {
    name: "Captain Hollin",
    role: "Vireon Command",
    color: "#49e2ff",
    dark: "#06202c",
    face: svg`<path d="M16 21c0-7 3-11 8-11s8 4 8 11-3 11-8 11-8-4-8-11Z" fill="#0c3747"/>
      <path d="M14.5 18.5h19v5h-19Z" fill="#49e2ff" stroke="none"/><path d="M18 21h7" stroke="#06202c"/>
      <path d="M7.5 42c1-6 5-8.5 9.5-9.5L24 37l7-4.5c4.5 1 8.5 3.5 9.5 9.5"/>
      <path d="m24 38.5 2.2 2.6L24 43.7l-2.2-2.6Z" fill="#f7fbff" stroke="none"/>`,
  },
  V: {
    name: "TALLY",
    role: "Vireon systems",
    color: "#ffd166",
    dark: "#2a2108",
    face: svg`<path d="m24 8 13.9 8v16L24 40l-13.9-8V16Z" fill="#3b2f0d"/><circle cx="24" cy="24" r="8.5"/>
      <circle cx="24" cy="24" r="3.4" fill="#fff3cf" stroke="none"/>
      <path d="M24 8v5M37.9 32l-4.4-2.5M10.1 32l4.4-2.5" stroke-opacity=".7"/>`,
  },
  K: {
    name: "Korrin Dask",
    role: "Drift Clans",
    color: "#ff9a4a",
    dark: "#2b1407",
    face: svg`<path d="M11 30c-1-13 5-20 13-20s14 7 13 20" fill="#44200b"/>
      <path d="M17 19.5h4M27 19.5h4" stroke="#ffe3c8" stroke-width="2.2"/>
      <path d="M17 25h14l-2 9.5-5 3-5-3Z" fill="#2b1407"/>
      <path d="M21.5 29v3.5M24 29v4.5M26.5 29v3.5" stroke-opacity=".8"/>
      <path d="M32.5 13.5 27.5 26" stroke="#ffe3c8" stroke-width="2.2"/>
      <path d="M7.5 42c.6-4 2.5-7 5-9M40.5 42c-.6-4-2.5-7-5-9"/>`,
  },
  S: {
    name: "The Sower",
    role: "Unknown signal",
    color: "#dfe9f2",
    dark: "#12171c",
    glitch: true,
    face: svg`<circle cx="24" cy="24" r="15" stroke-dasharray="9 5 3 6.56"/>
      <circle cx="24" cy="24" r="9" stroke-dasharray="5 4.4" stroke-opacity=".75"/>
      <circle cx="24" cy="24" r="3.8" fill="#fff" stroke="none"/>
      <circle cx="24" cy="24" r="5.8" stroke-opacity=".35"/>`,
  },
};

export function portrait(who: Speaker): TemplateResult {
  const { color, dark, face } = SPEAKERS[who];
  return html`<svg class="portrait" viewBox="0 0 48 48" aria-hidden="true" style=${styleMap({ stroke: color })}>
    <rect x="1" y="1" width="46" height="46" rx="9" fill=${dark} stroke-opacity=".45" />
    ${face}
  </svg>`;
}

const lastIndexes = new Map<string, number>();

/**
 * Picks a random line, but never the same one twice in a row for the same key. It uses `Math.random`, so that the radio
 * doesn't change the random numbers of a seeded run.
 */
export function pickLine(pool: readonly StoryLine[], key: string): StoryLine | undefined {
  if (pool.length === 0) return undefined;
  let index = Math.floor(Math.random() * pool.length);
  if (pool.length > 1 && index === lastIndexes.get(key)) index = (index + 1) % pool.length;
  lastIndexes.set(key, index);
  return pool[index];
}
