/** The portal's SDK, and what the game knows about its state. An error in the SDK never stops the game. */
export interface AdCallbacks {
  adStarted(): void;
  adFinished(): void;
  adError(error?: { code?: string }): void;
}

interface PortalSdk {
  init(): Promise<unknown>;
  environment: string;
  game: {
    settings: { muteAudio: boolean };
    addSettingsChangeListener(listener: () => void): void;
    loadingStop(): unknown;
    gameplayStart(): unknown;
    gameplayStop(): unknown;
    setGameContext(context: object): unknown;
    clearGameContext(): unknown;
    happytime(): unknown;
    reportGameCompletedPercentage(percent: number): unknown;
  };
  ad: { requestAd(type: string, callbacks: AdCallbacks): unknown };
  /** The portal's cloud storage for the signed-in player. Throws where it is turned off. */
  data: Pick<Storage, "getItem" | "setItem" | "removeItem">;
  user: { addAuthListener?(listener: () => void): void };
}

declare global {
  var CrazyGames: { SDK?: PortalSdk } | undefined;
  /** The SDK's initialization, if the page's head has already begun it. */
  var __cgSdkInit: Promise<unknown> | undefined;
}

export const getSdk = () => globalThis.CrazyGames?.SDK as PortalSdk;

/** The state on this page. Published as `virizaCrazySdk`. */
export const portal = {
  /** The SDK is initialized and enabled here. */
  ready: false,
  /** The SDK's name for the environment. */
  env: "",
  /** The latest log lines, each "{ms since the page was opened} {text}". */
  log: [] as string[],
  state: {
    /** The portal was told that the player is playing. */
    playing: false,
    /** The portal must still be told about a pause, once the page has the focus again. */
    stopWaiting: false,
    loadingStopped: false,
    adBusy: false,
    adMuted: false,
    /** The portal's own mute is on. */
    sdkMuted: false,
    /** Whether there are ads here. Undefined until the first was requested. */
    adsWork: undefined as boolean | undefined,
    /** When the last ad started, or the last midgame ad was requested, in ms since the epoch. */
    lastAdAt: 0,
    /** The revive has been offered in this run. */
    reviveUsed: false,
    deathShown: false,
    /** The run's coins were doubled. */
    doubled: false,
    /** The portal's cloud storage works here. */
    dataOn: false,
    /** The last uploaded save, as JSON. */
    lastPushed: "",
    reportedPct: -1,
    /** The last reported state of the run, as JSON. */
    context: "",
    /** When the last boss was celebrated, in ms since the epoch. */
    lastHappy: 0,
  },
};

const MAX_LINES = 80;

export function log(text: string): void {
  portal.log.push(`${Math.round(performance.now())} ${text}`);
  if (portal.log.length > MAX_LINES) portal.log.shift();
}

/** An error as text for the log. */
export function describeError(error: unknown): string {
  const { code, message } = (error ?? {}) as { code?: string; message?: string };
  return String(code || message || error);
}

/** Calls the SDK. If that fails, the game goes on, and `onError` is called. */
export async function callSdk(call: (sdk: PortalSdk) => unknown, onError: () => void = () => {}): Promise<void> {
  try {
    await call(getSdk());
  } catch {
    onError();
  }
}
