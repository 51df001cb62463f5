/** Signs in guest pilots for journeys and benchmarks. */
import type { BrowserContext, Page } from "playwright";
import { until } from "./until.ts";

/** Signs in a new guest pilot on a browser context. Call it before opening the context's first page. */
export async function signInGuest(context: BrowserContext, address: string): Promise<void> {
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

/** Waits until the pilot's profile has loaded and nothing covers the page, so that runs can start. */
export async function waitForSignIn(page: Page): Promise<void> {
  await until(page, "window.virizaOnlineProfile?.authenticated() && !document.getElementById('dvBoot')");
}
