/** What a won sector has brought: three figures that count up, who paid, and where it goes on. */
import { html, nothing, type TemplateResult } from "lit-html";
import { bossNameOf } from "../../combat/bosses/signature-bosses";
import { setHudText } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import { run } from "../../core/state/run";
import { formatScore, LEVELS } from "../../core/tables";
import { clamp01 } from "../../core/values/rounding";
import { prefersReducedMotion } from "../../engine/effects/burst-scale";

const FIGURES: readonly (readonly [label: string, value: () => number])[] = [
  ["Score", () => run.score],
  ["Best combo", () => run.bestCombo],
  ["Coins won", () => run.levelRewards.reduce((sum, { coins }) => sum + coins, run.levelCoins)],
];
/** Milliseconds that a figure counts, and how much later than its neighbour it begins. */
const COUNT_MS = 900;
const NEXT_MS = 220;

let figures: HTMLElement[] = [];
let toldRewards = 0;

const isOpen = () => run.rewardPause?.type === "level";

/** The report, while the checkpoint behind a sector is open. */
export function sectorReport(): TemplateResult | typeof nothing {
  if (!isOpen()) return nothing;
  toldRewards = run.levelRewards.length;
  const rewards = run.levelRewards.toSorted((a, b) => b.coins - a.coins);
  const pay = [{ name: "Fight", coins: run.levelCoins }, ...rewards];
  const next = LEVELS[run.levelIndex + 1];
  // The routes name the boss themselves.
  const boss = run.nextRouteChoices.length === 0 && `Boss: ${bossNameOf(run.levelIndex + 2)}`;
  return html`<section class="sector-report" aria-label="What this sector has brought">
    <dl>${FIGURES.map(([label]) => html`<div><dt>${label}</dt><dd></dd></div>`)}</dl>
    <ul>
      ${pay.map(({ name, coins }, i) => html`<li style="--i: ${i}">${name} <b>+${formatScore(coins)}</b></li>`)}
    </ul>
    ${next ? html`<p>Next <b>Sector ${run.levelIndex + 2} · ${next.name}</b> ${boss || nothing}</p>` : nothing}
  </section>`;
}

/** What the sector's end has reached is paid a moment after it. */
export const hasNewRewards = () => run.rewardPause !== null && isOpen() && run.levelRewards.length !== toldRewards;

on("checkpointOpened", () => {
  figures = [...document.querySelectorAll<HTMLElement>(".sector-report dd")];
});

on("frame", (now) => {
  if (!run.rewardPause || !isOpen()) return;
  const since = now - run.rewardPause.createdAt;
  for (const [i, figure] of figures.entries()) {
    const share = prefersReducedMotion() ? 1 : clamp01((since - i * NEXT_MS) / COUNT_MS);
    setHudText(figure, formatScore(Math.round((FIGURES[i]?.[1]() ?? 0) * (1 - (1 - share) ** 3))));
  }
});
