/** Kills the service repeatedly while many pilots save their profiles. */
import { expect, test } from "vitest";
import { runService } from "./run-service.ts";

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
