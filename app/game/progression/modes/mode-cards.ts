/** The cards of the daily challenge and the endless run on the Play page, and their line on the defeat screen. */
import { html, nothing, type TemplateResult } from "lit-html";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isUnlocked } from "../../core/state/unlocks";
import { ENDLESS_NAME, ENDLESS_STORY, formatScore } from "../../core/tables";
import { msLeftToday, weekId } from "../../core/values/calendar";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { challengeFor, dailyBest, lastDaily } from "./daily-challenge";
import { DAILY_RULES } from "./daily-rules.data";
import { ENDLESS_RULES } from "./endless-rules.data";
import { endlessBest, lastEndless, rulesFor } from "./endless-run";
import type { ModeRule } from "./mode-rules";
import { launchMode, type RunMode } from "./run-mode";

const MINUTE_MS = 60_000;

const waveCount = (waves: number) => `${formatScore(waves)} ${waves === 1 ? "wave" : "waves"}`;

const ruleBox = ({ name, text }: ModeRule) => html`<p class="mode-rule"><b>${name}</b> ${text}</p>`;

/** The start button, or a hint while the mode is locked. During a run, the button says that it ends that run. */
function launchButton(mode: RunMode, label: string, locked: string): TemplateResult {
  // Returns before the button exists, so a locked mode has nothing to click.
  if (!isUnlocked(mode)) return html`<p class="mode-locked">${locked}</p>`;
  const start = () => {
    playUiSound("select");
    launchMode(mode);
  };
  // The label is chosen at render time, so it follows the state of the run only when the card is
  // drawn again.
  return html`<button type="button" class="dv-btn" @click=${start}>${run.gameRunning ? `End this run: ${label}` : label}</button>`;
}

/** Time until the next daily challenge, as in "5 h 07 min". */
export function timeToNextDay(now = Date.now()): string {
  // Rounds the total before splitting it, so the minutes can never read 60. 5 h 59 min 40 s
  // becomes 360 minutes and shows as "6 h 00 min", while rounding the minutes alone would give "5
  // h 60 min".
  const minutes = Math.round(msLeftToday(now) / MINUTE_MS);
  return `${Math.floor(minutes / 60)} h ${String(minutes % 60).padStart(2, "0")} min`;
}

export function dailyCard(): TemplateResult {
  // Asks for the day at each render, so the card changes at UTC midnight. A run that is still
  // going keeps the challenge it started with, which may then differ from this one.
  const { id, sector, rule } = challengeFor();
  const { score, isCleared } = dailyBest();
  // Held in memory only, so it is null after a page load until a daily run ends. Its id is
  // compared with today's below, which hides yesterday's try once the day changes.
  const result = lastDaily();
  // `isCleared` is also true if the day's reward was already paid, even when the stored record is
  // of another day. The 200 is written out here and has to match REWARD in the daily challenge.
  const reward = isCleared ? "" : " and 200 coins (first clear of the day)";
  return html`<section id="dlyCard" class="play-extra play-mode" aria-labelledby="dlyTitle">
    <p class="dv-kicker">Daily challenge - <span>${id}</span></p>
    <h3 id="dlyTitle">Distress call: sector ${sector}</h3>
    <p>The same sector and rule for every pilot today. Beat the boss for +25% points${reward}.</p>
    ${ruleBox(DAILY_RULES[rule])}
    <div class="dly-row">
      <p>Your best today: <b>${score}</b>${isCleared ? " · cleared" : ""}</p>
      ${launchButton("daily", "Play the daily challenge", "Reach sector 3 in the campaign to unlock the daily challenge.")}
      ${rankingLink()} ${score > 0 ? shareButton() : nothing}
      <p>New challenge in ${timeToNextDay()}</p>
    </div>
    ${
      result?.id === id
        ? html`<p>
            Last try: ${formatScore(result.score)} points${result.cleared ? ", cleared" : ""}${result.best ? " - new best today!" : ""}
          </p>`
        : nothing
    }
  </section>`;
}

/**
 * A function rather than a constant, so each render asks again whether the leaderboard page has
 * cards.
 */
export const hasRanking = () => ops.menuCards("leaderboard").length > 0;

function rankingLink() {
  if (!hasRanking()) return nothing;
  const open = () => {
    // Set before the page opens, so that the period is already chosen by then. Without the
    // scoreboard service, the page still opens, just with no period set here.
    if (services.virizaScoreboardV2) services.virizaScoreboardV2.state.period = "challenge";
    ops.openMenuPage("leaderboard");
  };
  return html`<button type="button" class="dv-link" @click=${open}>Today's ranking</button>`;
}

function shareButton() {
  // Kept in a constant so that the click handler uses the same service that was checked here.
  // Without it, the card simply has no share button.
  const { virizaShare: sharing } = services;
  if (!sharing) return nothing;
  return html`<button type="button" class="dv-link dv-share-btn" @click=${() => sharing.open("daily")}>Share</button>`;
}

export function endlessCard(): TemplateResult {
  const week = weekId();
  const { waves } = endlessBest();
  // Stored with the pilot's progress and not tied to a week, so it can be above 0 while this
  // week's best is still 0. At 0, the card leaves the all-time part out.
  const allTimeBest = progress.endlessBestWaves || 0;
  // Like the daily result, it lasts only until the page is reloaded, while the bests above come
  // from the stored progress.
  const result = lastEndless();
  return html`<section id="endCard" class="play-extra play-mode" aria-labelledby="endTitle">
    <p class="dv-kicker">Endless mode - week of <span>${week}</span></p>
    <h3 id="endTitle">${ENDLESS_NAME}</h3>
    <p>
      ${ENDLESS_STORY} Hold the colony's orbit as long as you can: it starts at sector 1 and never stops, and meteors get
      tougher after every sector.${hasRanking() ? " Ranked by waves cleared in the leaderboard (Endless tab)." : ""}
    </p>
    <div class="mode-rules">${rulesFor(week).map((id) => ruleBox(ENDLESS_RULES[id]))}</div>
    <div class="dly-row">
      <p>Your best this week: <b>${formatScore(waves)}</b> ${waves === 1 ? "wave" : "waves"}${allTimeBest > 0 ? ` · all time ${allTimeBest}` : ""}</p>
      ${launchButton("endless", "Start endless run", "Reach sector 4 in the campaign to unlock Endless mode.")}
    </div>
    ${
      result
        ? html`<p>
            Last run: ${waveCount(result.waves)}, ${formatScore(result.score)} points${result.best ? " - new best this week!" : ""}
          </p>`
        : nothing
    }
  </section>`;
}

/** The defeat screen's line after a daily or endless run, with what "Try again" does. */
export function modeDefeatLine(): TemplateResult | typeof nothing {
  const daily = lastDaily();
  // Both checks are needed. The last daily result stays in memory through later runs, so the mode
  // tells whether the run that just ended was a daily one; and the result is null until a first
  // one has been saved.
  if (run.mode === "daily" && daily) {
    // Looks up the best by the id of the result, not by today's, so a run that went past midnight
    // is compared with its own day. The result was saved before, so the best is never below the
    // score shown next to it.
    return html`<p class="dly-death">
      Daily challenge: ${formatScore(daily.score)} points (best today ${formatScore(dailyBest(daily.id).score)}). "Try again"
      starts the challenge again.
    </p>`;
  }
  const endless = lastEndless();
  if (run.mode === "endless" && endless) {
    return html`<p class="dly-death">
      Endless run over: ${waveCount(endless.waves)} cleared.${endless.best ? " New best this week!" : ""} "Try again" starts
      a new one.
    </p>`;
  }
  // Runs in other modes get no line.
  return nothing;
}

// Keeps the time to the next challenge up to date while the menu is open, and shows the new one after midnight.
on("ready", () => {
  // Runs every 15 seconds, so a new minute shows up at most about that much late. During a run,
  // the `||` stops before the menus are rendered.
  setInterval(() => run.gameRunning || ops.renderMenus(), MINUTE_MS / 4);
});
