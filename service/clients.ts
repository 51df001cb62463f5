/** Finds out who sends a request, for the rate limits. Behind trusted proxies, the address is in a header. */
import type { IncomingMessage } from "node:http";
import { BlockList, isIP, isIPv6 } from "node:net";
import { WrongSetting } from "./wrong-setting.ts";

/** Returns a request's client: an address, or the network that it belongs to. */
export type ClientOf = (request: Pick<IncomingMessage, "socket" | "headers">) => string;

/**
 * A household has a whole IPv6 network of 2^64 addresses, so the network counts as one client. IPv4 addresses in IPv6
 * notation stay as they are.
 */
function networkOf(address: string): string {
  if (address.includes(".") || !isIPv6(address)) return address;
  const [start = [], end] = address.split("::").map((part) => part.split(":"));
  const groups = end ? [...start, ...Array(8 - start.length - end.length).fill("0"), ...end] : start;
  return `${groups.slice(0, 4).join(":")}::/64`;
}

const familyOf = (address: string) => (isIPv6(address) ? "ipv6" : "ipv4");

/** `proxies` lists trusted addresses and networks: "127.0.0.1, 10.0.0.0/8". */
function trustedProxies(proxies = ""): (address: string) => boolean {
  const trusted = new BlockList();
  for (const proxy of proxies.split(",").filter((text) => text.trim())) {
    const [address = "", bits = isIPv6(address) ? 128 : 32] = proxy.trim().split("/");
    try {
      trusted.addSubnet(address, Number(bits), familyOf(address));
    } catch {
      throw new WrongSetting(`KALVION_PROXIES must list addresses, such as "127.0.0.1, 10.0.0.0/8", not "${proxies}".`);
    }
  }
  return (address) => isIP(address) !== 0 && trusted.check(address, familyOf(address));
}

/** Without trusted proxies, only the socket's address counts. */
export function clientsBehind(proxies?: string): ClientOf {
  const isProxy = trustedProxies(proxies);
  return ({ socket, headers }) => {
    // Each proxy appends the address that it received the request from. So the list is read from its end, for as long
    // as the sender is a trusted proxy.
    let forwarded = String(headers["x-forwarded-for"] ?? "");
    let client = socket.remoteAddress ?? "";
    while (forwarded && isProxy(client)) {
      const comma = forwarded.lastIndexOf(",");
      const next = forwarded.slice(comma + 1).trim();
      if (!isIP(next)) break;
      client = next;
      forwarded = forwarded.slice(0, Math.max(0, comma));
    }
    return networkOf(client);
  };
}
