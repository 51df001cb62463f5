/** Draws the checkpoint: its title, its cards and the repair button. */

import { html, nothing, render } from "lit-html";
import { page, setHudText, setShown } from "../../core/browser/page-elements";
import { exposeToConsole } from "../../core/console-names";
import { isLastSectorCleared } from "../../core/loop/run-clock";
import { emit, on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { LEVELS } from "../../core/tables";
import { FULL_REPAIR_COST } from "../../core/tables/constants";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { drawIcon, iconFor } from "./choice-icons";
import { hasNewRewards, sectorReport } from "./sector-report";

/** A card on the checkpoint. */
interface RewardChoice {
  id: string;
  name: string;
  description: string;
  selected: boolean;
  choose(): void;
  /** A picture for the card. Without one, it gets an icon. */
  preview?: string;
  /** A line of figures below the description. */
  detail?: string;
  /** In percent, shown as a bar at the bottom of the card. */
  risk?: number;
}

/** A group of cards. The pilot picks one of them. */
interface RewardGroup {
  id: string;
  heading: string;
  choices: RewardChoice[];
  /** Two short texts next to the heading. */
  beside?: readonly [string, string];
}

declare module "../../core/operations" {
  interface Operations {
    /**
     * The cards on the checkpoint. Layers add their own groups and cards, but none once `isLastSectorCleared()`, and
     * none before `isUnlocked("checkpoint")`, so that newcomers see a simple screen.
     */
    getRewardGroups(): RewardGroup[];
  }
}

function cardGroup(
  id: string,
  heading: string,
  rows: readonly Pick<RewardChoice, "id" | "name" | "description" | "preview">[],
  picked: "selectedRewardLootId" | "selectedRouteId",
): RewardGroup[] {
  if (rows.length === 0) return [];
  const choices = rows.map((row) => ({
    id: row.id,
    name: row.name,
    description: row.description,
    preview: row.preview,
    selected: row.id === run[picked],
    choose: () => {
      run[picked] = row.id;
    },
  }));
  return [{ id, heading, choices }];
}

define("getRewardGroups", () => [
  ...cardGroup("module", "Choose your bonus for the boss wave", run.rewardLootChoices, "selectedRewardLootId"),
  ...cardGroup("route", "Next Sector Route", run.nextRouteChoices, "selectedRouteId"),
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
  <span class="reward-model-window">
    ${
      choice.preview
        ? html`<img src=${choice.preview} alt="" />`
        : drawIcon(iconFor(`${choice.name} ${choice.description}`))
    }
  </span>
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

/** The line below the title: the ship's condition, or what the last button did. */
let summary = () => "";

export function setCheckpointSummary(text: () => string): void {
  summary = text;
  renderShipCondition();
}

/** Whether the ship is damaged, another fight follows, and the pilot can pay for the repair. */
export function canRepair(): boolean {
  const isUndamaged = run.playerHealth >= ops.getMaxHealth() && run.playerArmor >= ops.getMaxArmor();
  return !isUndamaged && !run.isDown && !isLastSectorCleared() && progress.coins >= FULL_REPAIR_COST;
}

/** Redraws the summary and the repair button. */
export function renderShipCondition(): void {
  setHudText(page.rewardSummary, summary());
  setHudText(page.rewardRepairButton, `Repair Hull + Armor (${FULL_REPAIR_COST} coins)`);
  page.rewardRepairButton.toggleAttribute("disabled", !canRepair());
}

/**
 * The arrow keys move the focus between buttons, because the pilot's hand is still on them from flying. Without a card to
 * choose, Enter continues.
 */
function onKeyDown(event: KeyboardEvent): void {
  if (event.key === "Enter" && !event.repeat && event.target === page.rewardOverlay) page.rewardContinueButton.click();
  const step = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }[event.key];
  if (!step) return;
  event.preventDefault();
  const buttons = [...page.rewardOverlay.querySelectorAll<HTMLElement>("button:enabled")].filter((button) =>
    button.checkVisibility(),
  );
  const from = buttons.indexOf(document.activeElement as HTMLElement);
  buttons.at((from + step) % buttons.length)?.focus();
}

/** Shows the checkpoint. It is redrawn each time, because the shop may have changed coins and ship. */
export function openCheckpoint(): void {
  const title =
    run.rewardPause?.type === "level"
      ? `${LEVELS[run.levelIndex]?.name} Complete`
      : `Wave ${run.waveIndex} Complete - Boss Bonus`;
  setHudText(page.rewardTitle, title);
  page.rewardOverlay.dataset.type = run.rewardPause?.type;
  renderShipCondition();
  renderRewardChoices();
  setShown(page.rewardOverlay, true);
  page.rewardChoiceArea.scrollTop = 0;
  page.rewardOverlay.onkeydown = onKeyDown;
  // Focuses the selected card, so that a key still held from the fight only selects it again.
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
