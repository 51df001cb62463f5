/** The Y8 portal's SDK, and the single instance of it that the game uses. */

export interface Y8User {
  nickname?: string;
}

/** An ad with its callbacks. The SDK calls those that fit the ad's type. */
export interface AdBreak {
  type: AdType;
  name: string;
  beforeAd(): void;
  afterAd(): void;
  /** The ad is ready. It starts once `show` is called. */
  beforeReward(show: () => void): void;
  adDismissed(): void;
  adViewed(): void;
  adBreakDone(result?: { breakStatus?: string }): void;
}

export type AdType = "start" | "next" | "reward";

interface Y8Sdk {
  init(app: { appId: string; autoLogin: boolean }, options: object): unknown;
  onAuth(listener: (user?: Y8User | null) => void): void;
  showAd(ad: AdBreak): unknown;
  getUser(): Y8User | null | undefined | Promise<Y8User | null | undefined>;
  login(): Promise<unknown>;
  getAccessToken(): string | null | undefined | Promise<string | null | undefined>;
}

declare global {
  var y8: { emitReadyEvent?(): void; sdk?(): Y8Sdk } | undefined;
}

/** The game's ids at Y8, set when the game is built for uploading. */
export const config = {
  /** 24 hexadecimal digits. */
  appId: import.meta.env.VITE_Y8_APP_ID || "0".repeat(24),
  /** Decimal digits. */
  gameId: import.meta.env.VITE_Y8_GAME_ID || "0",
};

/** The SDK's instance; undefined until it has loaded. */
export let sdk: Y8Sdk | undefined;

/**
 * Starts the SDK as soon as it has loaded, whether that is before or after this call. `onAuth` is called whenever the
 * player signs in or out at Y8.
 */
export function startSdk(onAuth: (user?: Y8User | null) => void, onReady: () => void): void {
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
      console.warn("The portal's SDK could not be started:", error);
    }
  });
  globalThis.y8?.emitReadyEvent?.();
}
