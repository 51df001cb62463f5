/** Publishes the pilot's account to the rest of the game, and connects it to the page's events. */

import { PAGE_ID } from "../../core/browser/page-id";
import { GAME_SITE } from "../../core/browser/service-address";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { receive } from "../rooms/receive";
import { accountLoading, accountStatus } from "./account-ui";
import {
  flushOnlineProfileSync,
  scheduleOnlineProfileSync,
  syncIfChanged,
  syncOnlineProfile,
  syncWhenOnline,
} from "./cloud-sync";
import { isGuest, updateGuestCard } from "./guest-sign-in";
import { hydrateOnlineProfile } from "./hydrate";
import { invalidateAccount } from "./invalidate";
import { canPlay, checkLease, followLaunchElsewhere, lease, suspendLease, tickLease } from "./lease";
import { catchUpWithOtherTabs, followOtherTab, logout } from "./log-out";
import { restoreStoredAccount, restoreWhenOnline } from "./restore-sign-in";
import { login, loginAsGuest, loginWithY8, register, upgradeGuest } from "./sign-in";
import { type AccountUser, account, authenticated } from "./state";
import { endRunWithoutLease } from "./stop-unauthorized-run";
import { storedGuest } from "./stored-sign-in";

const UPLOAD_CHECK_MS = 15_000;

declare module "../../core/services" {
  interface Services {
    virizaOnlineProfile: {
      version: string;
      /** Whether this page may fly: a pilot is signed in, and the page has the play lease. */
      canPlay(): boolean;
      /** Starts a run like `startGame`, which claims the lease first. */
      start(): boolean | Promise<boolean>;
      /** Signs the pilot out and stops the run. */
      stop(message?: string): void;
      /** Ends the run, because this page may no longer fly. The pilot stays signed in. */
      endRun(reason?: string): void;
      /** Renews the lease if that is due. */
      tickLease(): void;
      authenticated(): boolean;
      isGuest(): boolean;
      storedGuest(): { key: string; name: string };
      /** Whether the loading screen belongs to a sign-in right now. */
      loadingAccount(): boolean;
      /** Uploads the profile soon, at most every 10 s. */
      schedule(): void;
      /** Uploads changes now. */
      flush(): void;
      /** Uploads the profile now. Resolves with false if nothing was sent. */
      sync(token?: string): Promise<object | false>;
      /**
       * Loads the account's profile and merges it with this device's progress, unless the sign-in is no longer that of
       * `generation`, by default the current one.
       */
      hydrate(token: string, user: AccountUser, generation?: number): Promise<unknown>;
      guest(): Promise<boolean>;
      y8(accessToken: string): Promise<boolean>;
      /** Turns the guest into an account with a password. If this rejects, its message can be shown to the player. */
      upgradeGuest(username: string, password: string): Promise<AccountUser>;
      /** Signs out and reloads the page. */
      logout(): Promise<void>;
      /** Shows a message on every account card. */
      status(message: string, tone?: "" | "good" | "error"): void;
      /** Identifies this page and its lease to the service. */
      session(): { gameSessionId: string; gameSessionToken: string };
    };
    /** For the sign-in card (`ui/menus/sign-in.ts`): signs in with what its fields contain. */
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
  hydrate: (token, user, generation = account.generation) =>
    hydrateOnlineProfile(token, user, () => generation === account.generation),
  logout,
  authenticated,
  canPlay,
  stop: invalidateAccount,
  endRun: endRunWithoutLease,
  start: (...request) => ops.startGame(...request),
  tickLease,
  loadingAccount: accountLoading,
  session: () => ({ gameSessionId: PAGE_ID, gameSessionToken: lease.token }),
});

function fieldValue(card: HTMLElement, field: string): string {
  return card.querySelector<HTMLInputElement>(`[data-meteor-${field}]`)?.value ?? "";
}

publish("virizaPilotAccountsV49", {
  version: "v49-online-pilot-accounts",
  login: (card, mode) => login(fieldValue(card, "username"), fieldValue(card, "password"), mode),
  register: (card) =>
    register(fieldValue(card, "username"), fieldValue(card, "password"), fieldValue(card, "password-confirm")),
  setAccountMode: (card, mode) => {
    const wanted = mode === "register" ? mode : "login";
    if ((card.dataset.mode || "login") !== wanted) card.querySelector<HTMLElement>("[data-meteor-register]")?.click();
  },
  openAccountSite,
});

/** Opens the game's website. The desktop window opens it in the system's browser. */
function openAccountSite(): void {
  if (globalThis.virizaShell) globalThis.virizaShell.openExternal(GAME_SITE);
  else window.open(GAME_SITE, "_blank", "noopener,noreferrer");
}

on(
  "ready",
  () => {
    restoreStoredAccount();
    updateGuestCard();
    window.addEventListener("viriza-account-changed", updateGuestCard);
    window.addEventListener("storage", followOtherTab);
    window.addEventListener("storage", followLaunchElsewhere);
    window.addEventListener("online", syncWhenOnline);
    window.addEventListener("online", restoreWhenOnline);
    receive("chat-connected", restoreWhenOnline); // the service was down, not the network
    window.addEventListener("pagehide", suspendLease);
    window.addEventListener("pageshow", (event) => {
      if (!event.persisted) return;
      checkLease();
      catchUpWithOtherTabs();
    });
    setInterval(syncIfChanged, UPLOAD_CHECK_MS);
  },
  { order: "last" },
);
