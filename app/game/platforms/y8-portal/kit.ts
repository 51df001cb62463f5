/** The portal's kit: it says when it is there, and then makes the one instance that the game deals with. */

export interface Y8User {
  nickname?: string;
}

/** How an ad goes on; the kit calls what fits the ad's type. */
export interface AdBreak {
  type: AdType;
  name: string;
  beforeAd(): void;
  afterAd(): void;
  /** The ad is ready, and shows once this is called. */
  beforeReward(show: () => void): void;
  adDismissed(): void;
  adViewed(): void;
  adBreakDone(result?: { breakStatus?: string }): void;
}

export type AdType = "start" | "next" | "reward";

interface Y8Sdk {
  init(app: { appId: string; autoLogin: boolean }, options: object): unknown;
  onAuth(react: (user?: Y8User | null) => void): void;
  showAd(ad: AdBreak): unknown;
  getUser(): Y8User | null | undefined | Promise<Y8User | null | undefined>;
  login(): Promise<unknown>;
  getAccessToken(): string | null | undefined | Promise<string | null | undefined>;
}

declare global {
  var y8: { emitReadyEvent?(): void; sdk?(): Y8Sdk } | undefined;
}

/** What Y8 knows the game by; each build for uploading is told it. */
export const config = {
  /** 24 hexadecimal digits. */
  appId: import.meta.env.VITE_Y8_APP_ID || "0".repeat(24),
  /** Decimal digits. */
  gameId: import.meta.env.VITE_Y8_GAME_ID || "0",
};

/** The kit's instance, once it is there. */
export let sdk: Y8Sdk | undefined;

/** Waits for the kit, however early or late it comes. `onAuth` hears of every sign-in there, `onReady` that it serves. */
export function startKit(onAuth: (user?: Y8User | null) => void, onReady: () => void): void {
  window.addEventListener("y8sdk.ready", () => {
    if (sdk || !globalThis.y8?.sdk) return;
    try {
      sdk = globalThis.y8.sdk();
      sdk.init(
        { appId: config.appId, autoLogin: true },
        { gameId: config.gameId, preloadAdBreaks: "on", sound: "on", onReady() {} },
      );
      sdk.onAuth(onAuth);
      onReady();
    } catch (error) {
      console.warn("The portal's kit could not be started:", error);
    }
  });
  globalThis.y8?.emitReadyEvent?.();
}
