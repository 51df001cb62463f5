/*
 * Checks which message wins in the status line when several apply. One shared run is changed step
 * by step with earlier states left set, so each new text shows that its state outranks those
 * before it.
 */
import { expect, it } from "vitest";
import { clock } from "../../core/loop/clock";
import { run } from "../../core/state/run";
import { statusText } from "./status-line";

it("shows the most urgent message", () => {
  clock.hold();
  const now = clock.now();
  Object.assign(run, { levelCompleteMessage: "Sector done.", waveCompleteMessage: "Wave done." });
  const texts: unknown[] = [statusText()];
  const change = (state: Partial<typeof run>) => {
    Object.assign(run, state);
    texts.push(statusText());
  };

  change({ gameRunning: true });
  change({ wavePauseUntil: now + 200 });
  // 2100 ms are 2.1 seconds, rounded up to 3, while the wave pause below it still runs.
  change({ levelPauseUntil: now + 2100 });
  change({ rewardPause: { type: "wave", createdAt: now } });
  change({ damageNoticeText: "Hull hit.", damageNoticeUntil: now + 1 });
  // The damage notice ends 1 ms after `now`; unless it has run out, it would hide the open menu's
  // null.
  clock.skip(5);
  change({ menuOpen: true });

  expect(texts).toEqual([
    null,
    "Sector 1: defend the orbital gate. ",
    "Wave done. Next wave in 1...",
    "Sector done. Next level in 3...",
    "Wave done. Choose repairs, shop, or continue.",
    "Hull hit.",
    null, // the menu sets its own texts
  ]);
});
