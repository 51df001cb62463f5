/** The login calendar and the weekly missions, also when two devices claim them. */
import { expect, it, test } from "vitest";
import { doublePayments, rebaseCoins } from "../record/coin-rebase";
import { mergeValue } from "../record/merge";
import { type LoginRecord, nextLoginReward, normalizeLogin, withClaim } from "./login-calendar";
import { missionsFor } from "./weekly-missions";

/** Claims the reward on each of these days. */
function claim(days: number[], record = normalizeLogin()): { coins: number[]; record: LoginRecord } {
  const coins = days.map((day) => {
    const next = withClaim(record, day);
    // The reward is read from the record before the claim, as `next` already points to the
    // following step. A refused day pays 0 and leaves the record unchanged.
    const reward = next ? nextLoginReward(record) : 0;
    record = next ?? record;
    return reward;
  });
  return { coins, record };
}

// The rows cover a gap, which doesn't reset the cycle; repeated and earlier days, which pay
// nothing; and an eighth claim, which starts again at 100.
test.each([
  [
    [1, 2, 5],
    [100, 150, 200],
  ],
  [
    [1, 1, 2, 1],
    [100, 0, 150, 0],
  ],
  [
    [1, 2, 3, 4, 5, 6, 7, 20],
    [100, 150, 200, 250, 300, 400, 800, 100],
  ],
])("claims on the days %j pay %j", (days, coins) => {
  expect(claim(days).coins).toEqual(coins);
});

test.each([
  ["another day", [5], [6], 2, 200],
  ["the same day", [5], [5], 1, 150],
  ["more days", [5], [5, 6, 7], 3, 250],
])("if a second device claims on %s before a sync, each day counts once", (_, here, there, total, next) => {
  const [mine, theirs] = [claim(here).record, claim(there).record];
  // The merge has no common earlier state and is tried in both directions, because either device
  // may be the one that syncs.
  for (const joined of [mergeValue(mine, undefined, theirs), mergeValue(theirs, undefined, mine)]) {
    const record = normalizeLogin(joined as LoginRecord);
    expect(record.total).toBe(total);
    // Days that either device has claimed pay 0 now. Day 8 then pays by the number of merged days:
    // after days 5 and 6 the step is 2, which gives 200.
    expect(claim([...here, ...there, 8], record).coins).toEqual([...[...here, ...there].map(() => 0), next]);
  }
});

it("takes back rewards that two devices have both paid, but nothing else", () => {
  const agreed = { coins: 500, paidOnce: { "login:1": 100 } };
  const here = { coins: 750, paidOnce: { "login:1": 100, "login:2": 150, "2025-01-06:runs": 100 } };
  const there = { coins: 850, paidOnce: { "login:1": 100, "login:2": 150, "2025-01-06:waves": 200 } };
  const joined = (before: typeof agreed | null) =>
    rebaseCoins(here.coins, agreed.coins, there.coins, false, doublePayments(here, before, there));
  // From 500 coins, one device gained 250 and the other 350, which makes 1100. Both paid 150 for
  // `login:2`, so one payment is taken back and 950 remain. The two missions have different keys
  // and both count. Without an agreed record nothing is taken back.
  expect([joined(agreed), joined(null)]).toEqual([950, 1100]);
});

// Pins the choice for one week, so a change to the pool or to the selection that would give pilots
// different missions shows up here.
test.each([["2025-01-06", ["runs", "waves", "bosses"]]])("the missions in the week of %s are %j", (id, missions) => {
  expect(missionsFor(id).map((mission) => mission.id)).toEqual(missions);
});
