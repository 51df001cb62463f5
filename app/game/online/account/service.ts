/** Offers the pilot's account to the other rooms, and ties it to the page. */

import { PAGE_ID } from "../../core/browser/page-id";
import { GAME_SITE } from "../../core/browser/service-address";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import {
  flushOnlineProfileSync,
  scheduleOnlineProfileSync,
  syncAfterOutage,
  syncIfChanged,
  syncOnlineProfile,
} from "./cloud-sync";
import { followAccount, isGuest } from "./guest-entry";
import { lendLease, takeLeaseBack, tickLease } from "./held-lease";
import { hydrateOnlineProfile } from "./hydrate";
import { invalidateAccount } from "./invalidate";
import { catchUpWithOtherTabs, followOtherTab, logout } from "./log-out";
import { restoreAfterOutage, restoreStoredAccount } from "./restore-sign-in";
import { login, loginAsGuest, loginWithY8, register, upgradeGuest } from "./sign-in";
import { type AccountUser, authenticated, canPlay, lease } from "./state";
import { storedGuest } from "./stored-sign-in";
import { accountLoading, accountStatus } from "./view";

const UPLOAD_CHECK_MS = 15_000;

declare module "../../core/services" {
  interface Services {
    virizaOnlineProfile: {
      version: string;
      /** This device holds the play lease. */
      canPlay(): boolean;
      /** Starts a run as `startGame` does, the lease claimed first. */
      start(): boolean | Promise<boolean>;
      /** Drops the sign-in and stops any run. */
      stop(message?: string): void;
      /** Renews the lease once; nothing without one. */
      tickLease(): void;
      authenticated(): boolean;
      isGuest(): boolean;
      storedGuest(): { key: string; name: string };
      /** An account load owns the loading screen. */
      loadingAccount(): boolean;
      /** Uploads the profile soon, at most every 10 s. */
      schedule(): void;
      /** Uploads a pending change now. */
      flush(): void;
      /** Uploads now; false when nothing was sent. */
      sync(token?: string): Promise<object | false>;
      hydrate(token: string, user: AccountUser, generation?: number): Promise<unknown>;
      guest(): Promise<boolean>;
      y8(accessToken: string): Promise<boolean>;
      /** Turns the guest into an account; a failure's message is meant for the player. */
      upgradeGuest(username: string, password: string): Promise<AccountUser>;
      /** Signs out and reloads the page. */
      logout(): Promise<void>;
      /** Shows a message on every account card. */
      status(message: string, tone?: "" | "good" | "error"): void;
      /** What proves this play session to the online service. */
      session(): { gameSessionId: string; gameSessionToken: string };
    };
    virizaPilotAccountsV49: {
      version: string;
      login(card: HTMLElement, mode?: "login" | "register"): Promise<unknown>;
      register(card: HTMLElement): Promise<unknown>;
      setAccountMode(card: HTMLElement, mode: string): void;
      openAccountSite(): void;
    };
  }
}

publish("virizaOnlineProfile", {
  version: "online-profile-v3",
  guest: loginAsGuest,
  y8: loginWithY8,
  status: accountStatus,
  upgradeGuest,
  isGuest,
  storedGuest,
  sync: (token) => syncOnlineProfile(token),
  schedule: scheduleOnlineProfileSync,
  flush: flushOnlineProfileSync,
  hydrate: (token, user) => hydrateOnlineProfile(token, user),
  logout,
  authenticated,
  canPlay,
  stop: invalidateAccount,
  start: (...request) => ops.startGame(...request),
  tickLease,
  loadingAccount: accountLoading,
  session: () => ({ gameSessionId: PAGE_ID, gameSessionToken: lease.token }),
});

function typed(card: HTMLElement, field: string): string {
  return card.querySelector<HTMLInputElement>(`[data-meteor-${field}]`)?.value ?? "";
}

publish("virizaPilotAccountsV49", {
  version: "v49-online-pilot-accounts",
  login: (card, mode) => login(typed(card, "username"), typed(card, "password"), mode),
  register: (card) => register(typed(card, "username"), typed(card, "password"), typed(card, "password-confirm")),
  setAccountMode: (card, mode) => {
    const wanted = mode === "register" ? mode : "login";
    if ((card.dataset.mode || "login") !== wanted) card.querySelector<HTMLElement>("[data-meteor-register]")?.click();
  },
  openAccountSite,
});

/** The game's site, in the system's browser where the game has a window of its own. */
function openAccountSite(): void {
  if (globalThis.virizaShell) globalThis.virizaShell.openExternal(GAME_SITE);
  else window.open(GAME_SITE, "_blank", "noopener,noreferrer");
}

on("ready", () => {
  restoreStoredAccount();
  followAccount();
  window.addEventListener("viriza-account-changed", followAccount);
  window.addEventListener("storage", followOtherTab);
  window.addEventListener("online", syncAfterOutage);
  window.addEventListener("online", restoreAfterOutage);
  window.addEventListener("pagehide", lendLease);
  window.addEventListener("pageshow", (event) => {
    if (!event.persisted) return;
    takeLeaseBack();
    catchUpWithOtherTabs();
  });
  setInterval(syncIfChanged, UPLOAD_CHECK_MS);
});
