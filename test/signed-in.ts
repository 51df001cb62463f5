/** Makes a browser context the device of a guest pilot, whom the page finds signed in. */
import type { BrowserContext, Page } from "playwright";
import { until } from "./until.ts";

/** Before the context's first page opens. Each call is a new pilot. */
export async function rememberGuest(context: BrowserContext, address: string): Promise<void> {
  const response = await fetch(`${address}api/auth/guest`, { method: "POST", body: "{}" });
  const { token, guestKey, user } = (await response.json()) as Record<string, string> & { user: { username: string } };
  const remembered = JSON.stringify({
    virizaAccountToken: token,
    virizaAccountTokenStateV1: "managed",
    virizaGuestKey: guestKey,
    virizaGuestName: user.username,
  });
  await context.addInitScript(
    `if (location.protocol === "http:" && !localStorage.virizaAccountTokenStateV1) Object.assign(localStorage, ${remembered})`,
  );
}

/** The pilot's profile is loaded and nothing covers the page: from now on runs start. */
export async function signedIn(page: Page): Promise<void> {
  await until(page, "window.virizaOnlineProfile?.authenticated() && !document.getElementById('dvBoot')");
}
