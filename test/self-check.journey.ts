/**
 * Runs the game's self-check in the desktop window, as `DROVANNE_SMOKE=1 npm run desktop` does. That command could
 * also build the page again, while other journeys use it.
 */
import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { expect, test } from "vitest";

test("the game passes its self-check", async () => {
  const env = { ...process.env, DROVANNE_SMOKE: "1" };
  // If the check fails, the exit code isn't 0 and this rejects with the output.
  const { stdout } = await promisify(execFile)(process.execPath, ["--import", "tsx", "shell/main.ts"], { env });
  expect(stdout.match(/^VIRIZA_SMOKE_RESULT /gm)).toHaveLength(1);
});
