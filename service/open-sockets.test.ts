/*
 * Fills `OpenSockets` to its limit with fake pages through `add`, which checks nothing, then asks
 * `accepts` about one more client.
 */
import { expect, test } from "vitest";
import { OpenSockets } from "./open-sockets.ts";
import type { Page } from "./page.ts";

test("a few clients with thousands of sockets can't keep others out, and a full house disconnects nobody", () => {
  const closed: string[] = [];
  const fill = (clientOf: (index: number) => string) => {
    const sockets = new OpenSockets();
    for (let index = 0; index < 10_000; index++) {
      const client = clientOf(index);
      const page = { client, stream: {}, socket: { terminate: () => closed.push(client) } } as unknown as Page;
      sockets.add(page);
    }
    return sockets;
  };
  // The 7 strangers share 9000 sockets, about 1286 each. That is more than `MANY`, so one of
  // theirs makes room.
  const attacked = fill((index) => (index < 1000 ? `pilot ${index}` : `stranger ${index % 7}`));
  expect([attacked.accepts("newcomer"), closed]).toEqual([true, [expect.stringContaining("stranger")]]);
  attacked.closeAll();
  // `closeAll` has terminated the fake sockets too, which filled this shared list.
  closed.length = 0;

  const full = fill((index) => `pilot ${index}`);
  expect([full.accepts("newcomer"), closed]).toEqual([false, []]);
  full.closeAll();
});
