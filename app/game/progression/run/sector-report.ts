/**
 * The report of a cleared sector on the checkpoint: all coins won as one total that counts up, where most of them came
 * from, and the next sector.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { bossNameOf } from "../../combat/bosses/signature-bosses";
import { setHudText } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import { run } from "../../core/state/run";
import { formatScore, LEVELS } from "../../core/tables";
import { clamp01 } from "../../core/values/math";
import { prefersReducedMotion } from "../../engine/effects/burst-scale";

/** How long the total counts up. */
const COUNT_MS = 1200;
/** The largest payments are listed by name, the others as one sum. */
const NAMED_PAYMENTS = 3;

const totalCoins = () => run.levelRewards.reduce((sum, { coins }) => sum + coins, run.levelCoins);

let total: HTMLElement | null = null;
/** The coins that the listed payments add up to. */
let listedCoins = 0;

/** Whether the open checkpoint follows a cleared sector. Only then is there a report. */
const isOpen = () => run.rewardPause?.type === "level";

export function sectorReport(): TemplateResult | typeof nothing {
  if (!isOpen()) return nothing;
  listedCoins = totalCoins();
  const next = LEVELS[run.levelIndex + 1];
  // Route cards, if there are any, already name the boss.
  const boss = run.nextRouteChoices.length === 0 && `Boss: ${bossNameOf(run.levelIndex + 2)}`;
  return html`<section class="sector-report" aria-label="What this sector has brought">
    <dl>
      <div class="total"><dt>Coins won</dt><dd></dd></div>
      <div><dt>Score</dt><dd>${formatScore(run.score)}</dd></div>
      <div><dt>Best combo</dt><dd>${formatScore(run.bestCombo)}</dd></div>
    </dl>
    <ul>
      ${payments().map(({ name, coins }, i) => html`<li style="--i: ${i}"><b>+${formatScore(coins)}</b> ${name}</li>`)}
    </ul>
    ${next ? html`<p>Next <b>Sector ${run.levelIndex + 2} · ${next.name}</b> ${boss || nothing}</p>` : nothing}
  </section>`;
}

function payments(): { name: string; coins: number }[] {
  const all = [{ name: "Fight", coins: run.levelCoins }, ...run.levelRewards].sort((a, b) => b.coins - a.coins);
  const rest = all.slice(NAMED_PAYMENTS);
  if (rest.length < 2) return all;
  const coins = rest.reduce((sum, payment) => sum + payment.coins, 0);
  return [...all.slice(0, NAMED_PAYMENTS), { name: `${rest.length} more`, coins }];
}

/**
 * Whether the report must be redrawn: some rewards for clearing the sector are paid after the checkpoint has opened.
 */
export const hasNewRewards = () => isOpen() && totalCoins() !== listedCoins;

on("checkpointOpened", () => {
  total = document.querySelector(".sector-report .total dd");
});

on("frame", (now) => {
  if (!run.rewardPause || !isOpen()) return;
  const fraction = prefersReducedMotion() ? 1 : clamp01((now - run.rewardPause.createdAt) / COUNT_MS);
  setHudText(total, formatScore(Math.round(totalCoins() * (1 - (1 - fraction) ** 3))));
});
