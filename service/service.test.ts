/*
 * Checks how the router turns requests into JSON answers, over real HTTP and with a handful of
 * made-up routes. One server on a free port serves all tests: the router sees each request first,
 * and if it returns false, the server answers "page". Each row of the table holds a request and
 * the exact status and body that must come back.
 */
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { createRouter, queryOf, Refusal } from "./router.ts";

let server: Server;
let address: string;

beforeAll(async () => {
  const handle = await createRouter([
    {
      "POST /api/echo": (call) => ({ body: call.body, q: queryOf(call).get("q") }),
      "PUT /api/profile": () => ({}),
      "GET /api/refused": () => {
        throw new Refusal(409, "profile-conflict", { revision: 4 });
      },
      "GET /api/broken": async () => {
        // This message must not reach the client, which gets `internal-error`; the log gets one
        // entry.
        throw new Error("secret");
      },
    },
  ]);
  server = createServer((request, response) => {
    if (!handle(request, response)) response.end("page");
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());

// An undefined body vanishes from the JSON, so the empty request returns just `q`. The 45 nested
// brackets are valid JSON and are still refused. `constructor` is inherited by plain objects and
// must not pass for a route.
test.each([
  ["POST", "/api/echo?q=a%20b", '{"a":1}', 200, { body: { a: 1 }, q: "a b" }],
  ["POST", "/api/echo", "", 200, { q: null }],
  ["POST", "/api/echo", "{", 400, { error: "invalid-json" }],
  ["POST", "/api/echo", "[".repeat(45) + "]".repeat(45), 400, { error: "invalid-json" }],
  ["POST", "/api/echo", `"${"x".repeat(200_000)}"`, 413, { error: "body-too-large" }],
  ["GET", "/api/echo", undefined, 405, { error: "method-not-allowed" }],
  ["GET", "/api/refused", undefined, 409, { error: "profile-conflict", revision: 4 }],
  ["GET", "/api/constructor", undefined, 404, { error: "not-found" }],
  ["GET", "/api/broken", undefined, 500, { error: "internal-error" }],
])("%s %s with body %.10s returns %i", async (method, path, body, status, answer) => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const response = await fetch(address + path, { method, body });
  expect([response.status, await response.json()]).toEqual([status, answer]);
  expect(log).toHaveBeenCalledTimes(status === 500 ? 1 : 0);
  log.mockRestore();
});

// The path begins with `/api`, but not with `/api/`.
test("leaves other paths to the page", async () => {
  expect(await (await fetch(`${address}/apiary`)).text()).toBe("page");
});
