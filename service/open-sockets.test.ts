import { expect, test } from "vitest";
import { OpenSockets } from "./open-sockets.ts";
import type { Page } from "./page.ts";

test("a few callers with thousands of sockets can't keep others out, and a full house disconnects nobody", () => {
  const closed: string[] = [];
  const fill = (callerOf: (index: number) => string) => {
    const sockets = new OpenSockets();
    for (let index = 0; index < 10_000; index++) {
      const caller = callerOf(index);
      const page = { caller, stream: {}, socket: { terminate: () => closed.push(caller) } } as unknown as Page;
      sockets.add(page);
    }
    return sockets;
  };
  const attacked = fill((index) => (index < 1000 ? `pilot ${index}` : `stranger ${index % 7}`));
  expect([attacked.accepts("newcomer"), closed]).toEqual([true, [expect.stringContaining("stranger")]]);
  attacked.closeAll();
  closed.length = 0;

  const full = fill((index) => `pilot ${index}`);
  expect([full.accepts("newcomer"), closed]).toEqual([false, []]);
  full.closeAll();
});
