/** Receives the anonymous statistics, and tells the owner's devices to send none. */
import type { Accounts } from "../accounts.ts";
import type { Newcomers } from "../newcomers.ts";
import { fieldsOf, type Routes, textOf } from "../router.ts";
import type { RunCounts } from "../run-counts.ts";

/** `owners`: the names of the owner's pilots, separated by commas. */
export function countRoutes(accounts: Accounts, newcomers: Newcomers, runs: RunCounts, owners = ""): Routes {
  const names = owners
    .toLowerCase()
    .split(",")
    .map((name) => name.trim());
  return {
    "POST /api/funnel": ({ body }) => {
      const { platform, step, stage } = fieldsOf(body);
      return newcomers.count(textOf(platform), textOf(step), textOf(stage));
    },
    "POST /api/telemetry": ({ body }) => runs.add(body),
    "POST /api/stats/device": async (call) => {
      const { username } = await accounts.authenticate(call);
      return { owner: names.includes(username.toLowerCase()) };
    },
  };
}
