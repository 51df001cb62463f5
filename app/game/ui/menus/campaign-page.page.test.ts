/** The campaign map shows the progress, and the conditions and waves that a run really has. */

import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { openGame } from "../../../../test/open-game";
import { ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { getSectorModifier } from "../../core/state/sector-conditions";
import { campaignMap, saveCampaignMap } from "../../progression/campaign/map-record";
import { currentMenuPage } from "./menu";
import { isMenuShown } from "./screens";

/**
 * The cast hides a null: a selector that matches nothing fails where the result is used, not here.
 */
const element = (selector: string) => document.querySelector<HTMLElement>(selector) as HTMLElement;
/**
 * Line breaks and indents of the templates end up in `textContent`, so each run of white space
 * becomes one space before texts are compared.
 */
const text = (selector: string) => element(selector).textContent?.replace(/\s+/g, " ").trim();
const sectorsUpTo = (last: number) => Array.from({ length: last }, (_, i) => i + 1);

// The game is opened once for all tests, so what one test saves or starts is still there for the
// next.
beforeAll(() => openGame());

// Brings back the menu, which the test that launches a run leaves, and resets just these two
// fields. Each test saves whatever else it depends on.
beforeEach(() => {
  Object.assign(progress, { tutorialComplete: true, bestSector: 1 });
  ops.openMenu();
});

// Each row gives the unlocked and cleared sectors, then what the page has to show. With 5 of 51
// cleared, 9.8% is shown as 10%; with sector 6 unlocked, 51 - 6 = 45 nodes are disabled, and one
// chapter is complete.
test.each([
  [1, [], "0/51 sectors · 0%", "0/10 signature bosses", "Sector 1", "1 Next, 5 Locked, 6 Locked, 51 Locked", 50, 0],
  [
    6,
    sectorsUpTo(5),
    "5/51 sectors · 10%",
    "1/10 signature bosses",
    "Sector 6",
    "1 PATROL, 5 BOSS, 6 Next, 51 Locked",
    45,
    1,
  ],
  [
    51,
    sectorsUpTo(51),
    "51/51 sectors · 100%",
    "10/10 signature bosses",
    "Sector 51",
    "1 PATROL, 5 BOSS, 6 ELITE, 51 FINAL GATE",
    0,
    11,
  ],
])("with sector %i unlocked", (unlockedSector, clearedSectors, done, bosses, next, nodes, locked, chapters) => {
  // The saved selection is sector 1 in each row, so in the rows with 6 and 51 the last check can
  // pass only if opening the map moves the selection.
  saveCampaignMap({ unlockedSector, clearedSectors, selectedSector: 1 });
  ops.openMenuPage("campaign");
  expect(text("#campaignMapStatus")).toContain(done);
  expect(text("#campaignMapStatus")).toContain(bosses);
  expect(text("#campaignContinueButton")).toBe(`Continue ${next}`);
  expect([1, 5, 6, 51].map((sector) => text(`[data-sector="${sector}"]`)).join(", ")).toBe(nodes);
  expect(document.querySelectorAll(".cm-node:disabled")).toHaveLength(locked);
  expect(document.querySelectorAll(".cm-chapter.is-cleared")).toHaveLength(chapters);
  // A computed style shows that the style sheet really reaches the nodes, which their classes
  // alone would not prove.
  expect(getComputedStyle(element('[data-sector="1"] .cm-world')).backgroundImage).toContain("radial-gradient");
  // The map selects the next sector, not the last replay.
  expect(campaignMap().selectedSector).toBe(unlockedSector);
});

// Escape leaves the map for the play page, while the menu itself stays open.
test("Escape closes the map", async () => {
  ops.openMenuPage("campaign");
  await userEvent.keyboard("{Escape}");
  expect([isMenuShown(), currentMenuPage()]).toEqual([true, "play"]);
});

test("a selected sector has the conditions and waves that the map shows", async () => {
  saveCampaignMap({ unlockedSector: 12, clearedSectors: sectorsUpTo(11), selectedSector: 12 });
  ops.openMenuPage("campaign");
  element('[data-sector="12"]').focus();
  // The arrow keys only move the focus. The sector is picked by the Enter below, which presses the
  // focused node.
  await userEvent.keyboard("{ArrowRight}{ArrowUp}{ArrowUp}{ArrowRight}");
  expect(document.activeElement?.getAttribute("aria-label")).toBe("Sector 3, Red Dwarf Field, cleared");
  await userEvent.keyboard("{Enter}");
  expect(text(".cm-state")).toBe("ELITE Cleared · replay for coins and XP");
  expect(text("#campaignLatestButton")).toBe("Go to sector 12");
  // Read before the launch, while the map is still on the page, and compared later with what the
  // run has.
  const preview = [text(".cm-conditions"), text(".cm-waves li")];

  element("#campaignLaunchButton").click();
  // The launch asks a question first, and no run starts until it is answered.
  await userEvent.click(element('.question [value="ok"]'));
  // The run does not start within the click, so the test waits for it before reading the run's
  // state.
  await expect.poll(() => run.gameRunning).toBe(true);
  const { name, description } = getSectorModifier();
  const { regularTarget, enemyTarget } = ops.getWavePlan();
  // `levelIndex` counts from 0, so sector 3 is 2, while `waveIndex` is 1 for the first wave.
  expect([run.levelIndex, run.waveIndex]).toEqual([2, 1]);
  expect(preview).toEqual([
    `Conditions ${name}. ${description}`,
    `Wave 1 ${regularTarget} meteors · ${enemyTarget} raiders`,
  ]);
});

test("chapters of the log stay open when the best score was reached in an earlier sector", () => {
  // `bestSector` is 1 from the setup above, so the three open chapters have to come from
  // `maxSector`.
  progress.maxSector = 11;
  ops.openMenuPage("campaign");
  expect(document.querySelectorAll("[data-chapter]:enabled")).toHaveLength(3);
});
