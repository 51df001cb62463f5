/** The whole game proves itself in its own window, as `DROVANNE_SMOKE=1 npm run desktop` does. */
import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { expect, test } from "vitest";

test("the game passes its self-check", async () => {
  const env = { ...process.env, DROVANNE_SMOKE: "1" };
  // A failed check ends with another code than 0, and rejects with what it has said.
  const { stdout } = await promisify(execFile)(process.execPath, ["tools/run.mjs", "desktop"], { env });
  expect(stdout.match(/^VIRIZA_SMOKE_RESULT /gm)).toHaveLength(1);
});
