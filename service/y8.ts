/** Asks Y8 who has signed in there: what a page says of its player counts for nothing. */
import { fieldsOf, Refusal, textOf } from "./router.ts";
import type { Y8Check } from "./routes/auth.ts";

const PATIENCE_MS = 8000;
const LONGEST_ID = 100;

/**
 * `address` answers a request that carries a player's access token with `{ id, nickname }`, and refuses tokens that were not
 * given out for this game. Without one there is no check, and nobody signs in that way.
 */
export function checkWithY8(address?: string): Y8Check | undefined {
  if (!address) return undefined;
  const { protocol, hostname } = new URL(address);
  if (protocol !== "https:" && hostname !== "127.0.0.1") throw new Error("Y8 is asked by https alone.");

  return async (accessToken) => {
    if (!/^[\x21-\x7e]{1,4000}$/.test(accessToken)) return undefined;
    const answer = await ask(address, accessToken);
    const { id, nickname } = fieldsOf(answer);
    const known = typeof id === "number" ? String(id) : textOf(id);
    return known && known.length <= LONGEST_ID ? { id: known, name: textOf(nickname) } : undefined;
  };
}

/** Nothing when the token is refused. It goes nowhere else, whatever the answer says. */
async function ask(address: string, accessToken: string): Promise<unknown> {
  try {
    const response = await fetch(address, {
      headers: { authorization: `Bearer ${accessToken}`, accept: "application/json" },
      redirect: "error",
      signal: AbortSignal.timeout(PATIENCE_MS),
    });
    if (response.ok) return await response.json();
    if ([400, 401, 403, 404].includes(response.status)) return undefined;
    throw new Error(`status ${response.status}`);
  } catch (error) {
    console.error("Y8 could not be asked:", (error as Error).message);
    throw new Refusal(503, "Y8 cannot be reached right now. Please try again in a moment.");
  }
}
