/*
 * Checks which client a request is counted for, given the trusted proxies, the socket's address
 * and the forwarding header.
 */
import type { Socket } from "node:net";
import { expect, test } from "vitest";
import { clientsBehind } from "./clients.ts";

test.each([
  [undefined, "9.9.9.9", undefined, "9.9.9.9"],
  [undefined, "127.0.0.1", "1.1.1.1", "127.0.0.1"],
  ["127.0.0.1", "9.9.9.9", "1.1.1.1", "9.9.9.9"],
  ["127.0.0.1", "::ffff:127.0.0.1", "1.1.1.1", "1.1.1.1"],
  ["127.0.0.1, 10.0.0.0/8", "127.0.0.1", "8.8.8.8, 1.1.1.1,10.2.0.1", "1.1.1.1"], // the first address was sent by the client
  [undefined, "::ffff:9.9.9.9", undefined, "::ffff:9.9.9.9"],
  // A household has a whole network of addresses.
  ["::1,fd00::/8", "::1", "2001:db8::7", "2001:db8:0:0::/64"],
  [undefined, "2001:db8:0:0:1:2:3:4", undefined, "2001:db8:0:0::/64"],
  [undefined, "2001:db8::9:1:2:3:4", undefined, "2001:db8:0:9::/64"],
  ["10.0.0.0/8", "10.0.0.1", "unknown", "10.0.0.1"],
  ["10.0.0.0/8", "10.0.0.1", undefined, "10.0.0.1"],
])(
  "with proxies %s, a request from %s, forwarded for %s, comes from %s",
  (proxies, remoteAddress, forwarded, client) => {
    const request = { socket: { remoteAddress } as Socket, headers: { "x-forwarded-for": forwarded } };
    expect(clientsBehind(proxies)(request)).toBe(client);
  },
);
