/** Asks Y8 whose access token a page has sent. The page itself can't be trusted. */
import { fieldsOf, Refusal, textOf } from "./router.ts";
import type { Y8Check } from "./routes/auth.ts";
import { WrongSetting } from "./wrong-setting.ts";

const TIMEOUT_MS = 8000;
const MAX_ID_LENGTH = 100;

/**
 * Returns the function that checks access tokens. `address` must respond to a request with a player's token with `{ id,
 * nickname }`, and reject tokens that weren't issued for this game. Without an address, signing in with Y8 is off.
 */
export function checkWithY8(address?: string): Y8Check | undefined {
  if (!address) return undefined;
  if (!/^(https:\/\/|http:\/\/127\.0\.0\.1[:/])/.test(address) || !URL.canParse(address)) {
    throw new WrongSetting(`KALVION_Y8 must be an https address, not "${address}".`);
  }

  return async (accessToken) => {
    if (!/^[\x21-\x7e]{1,4000}$/.test(accessToken)) return undefined;
    const answer = await fetchPlayer(address, accessToken);
    const { id, nickname } = fieldsOf(answer);
    const playerId = typeof id === "number" ? String(id) : textOf(id);
    return playerId && playerId.length <= MAX_ID_LENGTH ? { id: playerId, name: textOf(nickname) } : undefined;
  };
}

/** Returns nothing if Y8 rejects the token. Redirects aren't followed, so that the token goes nowhere else. */
async function fetchPlayer(address: string, accessToken: string): Promise<unknown> {
  try {
    const response = await fetch(address, {
      headers: { authorization: `Bearer ${accessToken}`, accept: "application/json" },
      redirect: "error",
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
    if (response.ok) return await response.json();
    if ([400, 401, 403, 404].includes(response.status)) return undefined;
    throw new Error(`status ${response.status}`);
  } catch (error) {
    console.error("Y8 could not be asked:", (error as Error).message);
    throw new Refusal(503, "Y8 cannot be reached right now. Please try again in a moment.");
  }
}
