/** The report of a cleared sector on the checkpoint: three figures that count up, all payments, and the next sector. */
import { html, nothing, type TemplateResult } from "lit-html";
import { bossNameOf } from "../../combat/bosses/signature-bosses";
import { setHudText } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import { run } from "../../core/state/run";
import { formatScore, LEVELS } from "../../core/tables";
import { clamp01 } from "../../core/values/math";
import { prefersReducedMotion } from "../../engine/effects/burst-scale";

const FIGURES: readonly (readonly [label: string, value: () => number])[] = [
  ["Score", () => run.score],
  ["Best combo", () => run.bestCombo],
  ["Coins won", () => run.levelRewards.reduce((sum, { coins }) => sum + coins, run.levelCoins)],
];
/** How long a figure counts up, and how much later the next one starts. */
const COUNT_MS = 900;
const STAGGER_MS = 220;

let figures: HTMLElement[] = [];
/** How many rewards the report lists already. */
let shownRewards = 0;

const isOpen = () => run.rewardPause?.type === "level";

/** The report, or nothing if the checkpoint doesn't follow a cleared sector. */
export function sectorReport(): TemplateResult | typeof nothing {
  if (!isOpen()) return nothing;
  shownRewards = run.levelRewards.length;
  const rewards = run.levelRewards.toSorted((a, b) => b.coins - a.coins);
  const payments = [{ name: "Fight", coins: run.levelCoins }, ...rewards];
  const next = LEVELS[run.levelIndex + 1];
  // Route cards, if there are any, already name the boss.
  const boss = run.nextRouteChoices.length === 0 && `Boss: ${bossNameOf(run.levelIndex + 2)}`;
  return html`<section class="sector-report" aria-label="What this sector has brought">
    <dl>${FIGURES.map(([label]) => html`<div><dt>${label}</dt><dd></dd></div>`)}</dl>
    <ul>
      ${payments.map(({ name, coins }, i) => html`<li style="--i: ${i}">${name} <b>+${formatScore(coins)}</b></li>`)}
    </ul>
    ${next ? html`<p>Next <b>Sector ${run.levelIndex + 2} · ${next.name}</b> ${boss || nothing}</p>` : nothing}
  </section>`;
}

/**
 * Whether the report must be redrawn: some rewards for clearing the sector are paid after the checkpoint has opened.
 */
export const hasNewRewards = () => isOpen() && run.levelRewards.length !== shownRewards;

on("checkpointOpened", () => {
  figures = [...document.querySelectorAll<HTMLElement>(".sector-report dd")];
});

on("frame", (now) => {
  if (!run.rewardPause || !isOpen()) return;
  const elapsed = now - run.rewardPause.createdAt;
  for (const [i, figure] of figures.entries()) {
    const fraction = prefersReducedMotion() ? 1 : clamp01((elapsed - i * STAGGER_MS) / COUNT_MS);
    setHudText(figure, formatScore(Math.round((FIGURES[i]?.[1]() ?? 0) * (1 - (1 - fraction) ** 3))));
  }
});
