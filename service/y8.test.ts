/** Possible responses of Y8, and the result of the sign-in. */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test, vi } from "vitest";
import { checkWithY8 } from "./y8.ts";

const UNREACHED = "Y8 cannot be reached right now. Please try again in a moment.";

// Each row gives the token, the portal's status and body, and the outcome: a player, `undefined`
// for a rejected or unusable answer, or the message of the `Refusal`. The 302 ends in that message
// because `fetchPlayer` treats a redirect as an error. The token with a line break fails the
// character check, so no request is made for it.
test.each([
  ["good", 200, { id: 7, nickname: "Nova" }, { id: "7", name: "Nova" }],
  ["forged", 401, {}, undefined],
  ["nobody's", 200, { nickname: "Nova" }, undefined],
  ["strange", 200, { id: { $ne: 1 }, nickname: ["Nova"] }, undefined],
  ["lost", 500, {}, UNREACHED],
  ["moved", 302, {}, UNREACHED],
  ["two\r\nheaders: 1", 200, { id: 7 }, undefined],
])("a token that is %s: %i %j", async (token, status, answer, expected) => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const portal = createServer((request, response) => {
    // A wrong header or path gets 404, which counts as a rejected token, so the good row also
    // proves how the token is sent.
    const isAsked = request.headers.authorization === `Bearer ${token}` && request.url === "/me?game=1";
    response.writeHead(isAsked ? status : 404, { location: "/elsewhere" }).end(JSON.stringify(answer));
  });
  await new Promise<void>((resolve) => portal.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void portal.close());
  const ask = checkWithY8(`http://127.0.0.1:${(portal.address() as AddressInfo).port}/me?game=1`);

  const outcome = await ask?.(token).catch((error) => error.message);
  expect(outcome).toEqual(expected);
  expect(JSON.stringify(log.mock.calls)).not.toContain(token);
});

test("a token is never sent unencrypted", () => {
  expect(() => checkWithY8("http://y8.example/me")).toThrow("https");
});
