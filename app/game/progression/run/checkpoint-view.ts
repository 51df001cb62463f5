/** Draws the checkpoint: its words, its cards and the ship's condition. */

import { html, nothing, render } from "lit-html";
import { page, setHudText, setShown } from "../../core/browser/page-elements";
import { exposeToConsole } from "../../core/console-names";
import { isLastFightOver } from "../../core/loop/run-clock";
import { emit, on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { LEVELS } from "../../core/tables";
import { FULL_REPAIR_COST } from "../../core/tables/constants";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { drawIcon, iconFor } from "./choice-icons";
import { hasNewRewards, sectorReport } from "./sector-report";

/** One card. */
export interface RewardChoice {
  id: string;
  name: string;
  description: string;
  selected: boolean;
  choose(): void;
  /** A line of figures. */
  detail?: string;
  /** In percent: a bar at the card's foot. */
  risk?: number;
}

/** Cards of which one is picked. */
export interface RewardGroup {
  id: string;
  heading: string;
  choices: RewardChoice[];
  /** What stands left and right of the heading. */
  beside?: readonly [string, string];
}

declare module "../../core/operations" {
  interface Operations {
    /**
     * What the checkpoint offers now. Layers add groups and cards of their own: none once `isLastFightOver()`, and none to
     * a newcomer, before `isOpen("checkpoint")`.
     */
    getRewardGroups(): RewardGroup[];
  }
}

function groupOf(
  id: string,
  heading: string,
  rows: readonly { id: string; name: string; description: string }[],
  picked: "selectedRewardLootId" | "selectedRouteId",
): RewardGroup[] {
  if (rows.length === 0) return [];
  const choices = rows.map((row) => ({
    id: row.id,
    name: row.name,
    description: row.description,
    selected: row.id === run[picked],
    choose: () => {
      run[picked] = row.id;
    },
  }));
  return [{ id, heading, choices }];
}

define("getRewardGroups", () => [
  ...groupOf("module", "Choose your bonus for the boss wave", run.rewardLootChoices, "selectedRewardLootId"),
  ...groupOf("route", "Next Sector Route", run.nextRouteChoices, "selectedRouteId"),
]);

function pick(choice: RewardChoice): void {
  choice.choose();
  playUiSound("select");
  renderRewardChoices();
}

const card = (choice: RewardChoice) => html`<button
  type="button"
  class="reward-choice ${choice.selected ? "selected" : ""}"
  aria-pressed=${choice.selected}
  @click=${() => pick(choice)}
>
  <span class="reward-model-window">${drawIcon(iconFor(`${choice.name} ${choice.description}`))}</span>
  <strong>${choice.name}</strong>
  <span class="reward-text">${choice.description}</span>
  ${choice.detail ? html`<span class="reward-detail">${choice.detail}</span>` : nothing}
  ${
    choice.risk === undefined
      ? nothing
      : html`<span class="reward-risk" title="Risk ${choice.risk}%" aria-label="Risk ${choice.risk}%">
          Risk <span class="dv-bar"><i style="width: ${choice.risk}%"></i></span>
        </span>`
  }
</button>`;

/** Draws the offers anew. */
export function renderRewardChoices(): void {
  const groups = ops.getRewardGroups().map(
    (group) => html`<section class="reward-group" data-group=${group.id} aria-label=${group.heading}>
      <p class="reward-kicker"><b>${group.heading}</b>${group.beside?.map((text) => html`<small>${text}</small>`)}</p>
      <div class="reward-cards">${group.choices.map(card)}</div>
    </section>`,
  );
  render([sectorReport(), ...groups], page.rewardChoiceArea);
  emit("checkpointDrawn");
}

/** Says how the ship is, or what the last button did. */
let summary = () => "";

export function sayOnCheckpoint(text: () => string): void {
  summary = text;
  drawCondition();
}

/** Whether there is something to repair for a next fight, and the coins for it. */
export function canRepair(): boolean {
  const isWhole = run.playerHealth >= ops.getMaxHealth() && run.playerArmor >= ops.getMaxArmor();
  return !isWhole && !run.isDown && !isLastFightOver() && progress.coins >= FULL_REPAIR_COST;
}

/** Draws what is said, and what a repair would take. */
export function drawCondition(): void {
  setHudText(page.rewardSummary, summary());
  setHudText(page.rewardRepairButton, `Repair Hull + Armor (${FULL_REPAIR_COST} coins)`);
  page.rewardRepairButton.toggleAttribute("disabled", !canRepair());
}

/** The arrow keys go from button to button, as they flew the ship a moment ago. */
function moveFocus(event: KeyboardEvent): void {
  const step = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }[event.key];
  if (!step) return;
  event.preventDefault();
  const buttons = [...page.rewardOverlay.querySelectorAll<HTMLElement>("button:enabled")];
  const from = buttons.indexOf(document.activeElement as HTMLElement);
  buttons.at((from + step) % buttons.length)?.focus();
}

/** Shows the checkpoint as things stand now; the shop may have changed them. */
export function openCheckpoint(): void {
  const title =
    run.rewardPause?.type === "level"
      ? `${LEVELS[run.levelIndex]?.name} Complete`
      : `Wave ${run.waveIndex} Complete - Boss Bonus`;
  setHudText(page.rewardTitle, title);
  page.rewardOverlay.dataset.type = run.rewardPause?.type;
  drawCondition();
  renderRewardChoices();
  setShown(page.rewardOverlay, true);
  page.rewardChoiceArea.scrollTop = 0;
  page.rewardOverlay.onkeydown = moveFocus;
  // The picked card takes the focus: a key still held from the fight only picks it again.
  const picked = page.rewardOverlay.querySelector<HTMLElement>(".reward-choice.selected");
  (picked ?? page.rewardOverlay).focus({ preventScroll: true });
}

export function closeCheckpoint(): void {
  setShown(page.rewardOverlay, false);
}

on("frame", () => {
  if (hasNewRewards()) renderRewardChoices();
});

exposeToConsole({ renderRewardChoices });
