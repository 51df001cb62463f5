/** Kills the service while pilots save their profiles, and while a squad flies. */
import { expect, test } from "vitest";
import { openPage, press, SMALL } from "./browser.ts";
import { runService } from "./run-service.ts";
import { until } from "./until.ts";

const KILLS = 10;
const PILOTS = 24;

test("confirmed saves survive when the process is killed during a write", async () => {
  const { address, start, kill } = await runService();
  const ask = async (method: string, path: string, token?: string, body?: object) => {
    const headers = { authorization: `Bearer ${token}` };
    const response = await fetch(`${address}api/${path}`, {
      method,
      headers,
      body: JSON.stringify(body),
    });
    return response.json();
  };

  const guests = await Promise.all(Array.from({ length: PILOTS }, () => ask("POST", "auth/guest")));
  const pilots = guests.map(({ token }) => ({ token, confirmed: 0 }));
  const fill = "x".repeat(20_000);
  for (let kills = 0; kills < KILLS; kills++) {
    const writing = pilots.map(async (pilot) => {
      for (;;) {
        const revision = pilot.confirmed;
        const body = { profile: { coins: revision + 1, fill }, revision };
        const answer = await ask("PUT", "profile", pilot.token, body).catch(() => undefined);
        if (!answer) return; // the service was killed
        expect(answer.revision).toBe(revision + 1);
        pilot.confirmed = answer.revision;
      }
    });
    await new Promise((resolve) => setTimeout(resolve, 20 + Math.random() * 100));
    await kill();
    await Promise.all(writing);

    await start();
    for (const pilot of pilots) {
      const { revision, profile } = await ask("GET", "profile", pilot.token);
      // The last save may have succeeded without being confirmed.
      expect(revision - pilot.confirmed).toBeOneOf([0, 1]);
      if (revision > 0) expect(profile).toEqual({ coins: revision, fill });
      pilot.confirmed = revision;
    }
  }
});

test("a squad's kills still count when the service is killed during the run", async () => {
  const { address, start, kill } = await runService();
  const { page } = await openPage({ ...SMALL, address });
  await page.evaluate("progress.tutorialComplete = true; openMenuPage('online')");
  await press(page, "#coopPrivate");
  await until(page, "virizaOnlineCoopV48.getRoom()");
  await page.evaluate("startGame()");
  await until(page, "virizaCoopV2.state().players[0]?.authority");
  const events = Array.from({ length: 20 }, (_, id) => [
    ["s", `m${id}`, 0, 0, 9, 1, 5, 1, 0, 0, 0],
    ["k", `m${id}`],
  ]).flat();
  await page.evaluate(`virizaOnlineCoopV48.send({ type: "world", ev: ${JSON.stringify(events)} })`);
  await until(page, "virizaCoopV2.state().players[0]?.kills >= 20");

  await kill();
  await until(page, "!virizaOnlineCoopV48.getRoom()");
  await start();
  await until(page, "virizaCoopV2.state().players[0]?.ready");
  expect(await page.evaluate("virizaCoopV2.state().players[0].kills")).toBeGreaterThanOrEqual(20);
});
