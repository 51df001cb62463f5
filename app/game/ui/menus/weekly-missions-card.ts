/** The weekly missions on the Play page. It also publishes the functions for all daily and weekly rewards. */
import { html, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { formatScore } from "../../core/tables";
import { dayNumber, weekId } from "../../core/values/calendar";
import { claimLogin, loginInfo, loginReady } from "../../progression/pilot/login-calendar";
import { WEEK_BONUS } from "../../progression/pilot/return-rewards.data";
import {
  claimMission,
  isBonusPaid,
  missionsFor,
  payBonus,
  type WeeklyMission,
  weekMissions,
} from "../../progression/pilot/weekly-missions";
import { showLogin } from "./login-calendar-dialog";

const rewards = {
  version: "1.3.7",
  /** Claims today's reward. Returns the coins, or 0 if there is nothing to claim. */
  claimLogin,
  loginReady,
  loginInfo,
  showLogin,
  weekMissions,
  /** Claims a mission. Returns the coins including the weekly bonus, or 0 if there is nothing to claim. */
  claimMission,
  missionsFor,
  weekId,
  renderCard: () => ops.renderMenus(),
};

declare module "../../core/services" {
  interface Services {
    virizaRewards: typeof rewards;
  }
}

publish("virizaRewards", rewards);

export function weeklyMissionsCard(): TemplateResult {
  const isDone = isBonusPaid();
  return html`<section id="wkCard" class="play-extra wk-card" aria-labelledby="wkTitle">
    <p class="dv-kicker">Weekly missions</p>
    <h3 id="wkTitle">This week</h3>
    <ul class="dv-goal-rows">
      ${weekMissions().map(missionRow)}
    </ul>
    <div class="wk-foot">
      <p>
        ${isDone ? "All 3 done this week. Bonus collected!" : `Claim all 3 for a ${WEEK_BONUS} coin bonus.`}
        New missions in ${daysLeft()}.
      </p>
      <button type="button" class="dv-link" @click=${() => showLogin(true)}>
        Daily reward calendar${loginReady() ? " (ready!)" : ""}
      </button>
    </div>
  </section>`;
}

function missionRow({ id, text, cur, target, coins, done, claimed }: WeeklyMission): TemplateResult {
  return html`<li class=${claimed ? "done" : ""}>
    <b>${text}</b>
    <span>${formatScore(cur)} / ${formatScore(target)} · ${formatScore(coins)} coins</span>
    <button type="button" class="dv-btn" ?disabled=${claimed || !done} @click=${() => claimMission(id)}>
      ${claimed ? "Claimed" : done ? "Claim" : "In progress"}
    </button>
    <div class="dv-bar"><i style=${styleMap({ width: `${Math.round((100 * cur) / target)}%` })}></i></div>
  </li>`;
}

/** Until next Monday, including today. */
function daysLeft(): string {
  const days = 7 - (dayNumber() - dayNumber(Date.parse(weekId())));
  return days === 1 ? "1 day" : `${days} days`;
}

// If the missions were claimed on different devices, none of them has paid the bonus yet.
on("menuOpened", () => {
  if (payBonus() > 0) ops.saveProgress(true);
});
