/** Who asks. Of a proxy that the service's host trusts, its word counts for whom it asks. */
import type { IncomingMessage } from "node:http";
import { BlockList, isIP, isIPv6 } from "node:net";

/** Tells a request's caller: the address, or the network that it stands for. */
export type CallerOf = (request: Pick<IncomingMessage, "socket" | "headers">) => string;

/**
 * Whoever has one IPv6 address has the 2^64 of its network, and counts as one caller in all of them. An IPv4 address in the
 * form of the other kind stands for itself.
 */
function networkOf(address: string): string {
  if (!isIPv6(address) || address.includes(".")) return address;
  const [start = [], end] = address.split("::").map((part) => part.split(":"));
  const groups = end ? [...start, ...Array(8 - start.length - end.length).fill("0"), ...end] : start;
  return `${groups.slice(0, 4).join(":")}::/64`;
}

/** The trusted proxies are a list of addresses and networks: "127.0.0.1, 10.0.0.0/8". Without one only the socket counts. */
export function callersBehind(proxies = ""): CallerOf {
  const trusted = new BlockList();
  const familyOf = (address: string) => (isIPv6(address) ? "ipv6" : "ipv4");
  for (const proxy of proxies.split(",").filter((text) => text.trim())) {
    const [address = "", bits = isIPv6(address) ? 128 : 32] = proxy.trim().split("/");
    trusted.addSubnet(address, Number(bits), familyOf(address));
  }
  return ({ socket, headers }) => {
    // Each proxy adds whom it heard, so the list is believed from its end, as far as trusted ones wrote it.
    const heard = String(headers["x-forwarded-for"] ?? "").split(",");
    let caller = socket.remoteAddress ?? "";
    while (heard.length > 0 && trusted.check(caller, familyOf(caller))) {
      const next = heard.pop()?.trim() ?? "";
      if (!isIP(next)) break;
      caller = next;
    }
    return networkOf(caller);
  };
}
