import { expect, it } from "vitest";
import { clock } from "../../core/loop/clock";
import { run } from "../../core/state/run";
import { statusText } from "./status-line";

it("says the most urgent thing that holds", () => {
  clock.hold();
  const now = clock.now();
  Object.assign(run, { levelCompleteMessage: "Sector done.", waveCompleteMessage: "Wave done." });
  const said: unknown[] = [statusText()];
  const holds = (state: Partial<typeof run>) => {
    Object.assign(run, state);
    said.push(statusText());
  };

  holds({ gameRunning: true });
  holds({ wavePauseUntil: now + 200 });
  holds({ levelPauseUntil: now + 2100 });
  holds({ rewardPause: { type: "wave", createdAt: now } });
  holds({ damageNoticeText: "Hull hit.", damageNoticeUntil: now + 1 });
  clock.skip(5);
  holds({ menuOpen: true });

  expect(said).toEqual([
    null,
    "Sector 1: defend the orbital gate. ",
    "Wave done. Next wave in 1...",
    "Sector done. Next level in 3...",
    "Wave done. Choose repairs, shop, or continue.",
    "Hull hit.",
    null, // what the menu answers stays to be heard
  ]);
});
