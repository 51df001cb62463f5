/** The cards of the checkpoint: what is offered, and what is picked. */
import { html, render } from "lit-html";
import { define, ops } from "../core/operations";
import { page } from "../core/page-elements";
import { run } from "../core/run";

/** One card. */
export interface RewardChoice {
  id: string;
  name: string;
  description: string;
  /**
   * Fixed when the groups are built; after a pick only a new set of groups shows the change.
   */
  selected: boolean;
  choose(): void;
}

/** Cards of which one is picked. */
export interface RewardGroup {
  id: string;
  heading: string;
  choices: RewardChoice[];
}

declare module "../core/operations" {
  interface Operations {
    /** What the checkpoint offers now. Layers add groups and cards of their own. */
    getRewardGroups(): RewardGroup[];
    /** Draws the offers anew. */
    renderRewardChoices(): void;
  }
}

// Builds new groups at each call from the offers in `run`. An empty offer adds no group, so with
// both empty the result is an empty list. Each row is spread into a new object, which keeps
// `selected` and `choose` off the row itself. With three modules and the second one's id selected,
// the flags come out false, true, false.
define("getRewardGroups", () => {
  const groups: RewardGroup[] = [];
  if (run.rewardLootChoices.length > 0) {
    groups.push({
      id: "module",
      heading: "Choose your bonus for the boss wave",
      choices: run.rewardLootChoices.map((row) => ({
        ...row,
        selected: row.id === run.selectedRewardLootId,
        choose: () => {
          run.selectedRewardLootId = row.id;
        },
      })),
    });
  }
  if (run.nextRouteChoices.length > 0) {
    groups.push({
      id: "route",
      heading: "Next Sector Route",
      choices: run.nextRouteChoices.map((row) => ({
        ...row,
        selected: row.id === run.selectedRouteId,
        choose: () => {
          run.selectedRouteId = row.id;
        },
      })),
    });
  }
  return groups;
});

/**
 * The choice must be stored before the redraw, because the redraw reads the selected ids from
 * `run` again.
 */
function pick(choice: RewardChoice): void {
  choice.choose();
  ops.playUiSound("select");
  ops.renderRewardChoices();
}

// lit-html updates the buttons in place, so a redraw after a pick doesn't take the focus from the
// pressed card. An empty list of groups clears the area.
define("renderRewardChoices", () => {
  if (!page.rewardChoiceArea) return;
  const groups = ops.getRewardGroups().map(
    (group) => html`<section class="reward-group" data-group=${group.id}>
      <p class="reward-kicker">${group.heading}</p>
      <div class="reward-cards">
        ${group.choices.map(
          (choice) => html`<button
            type="button"
            class="reward-choice ${choice.selected ? "selected" : ""}"
            aria-pressed=${choice.selected}
            @click=${() => pick(choice)}
          >
            <strong>${choice.name}</strong>
            <span>${choice.description}</span>
          </button>`,
        )}
      </div>
    </section>`,
  );
  render(groups, page.rewardChoiceArea);
});
