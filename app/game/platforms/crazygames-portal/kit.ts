/**
 * The portal's kit, and what the game remembers of its dealings with it. The kit is the portal's matter: whatever fails in it
 * fails there, and the game goes on.
 */
export interface AdCallbacks {
  adStarted(): void;
  adFinished(): void;
  adError(error?: { code?: string }): void;
}

export interface Kit {
  init(): Promise<unknown>;
  environment: string;
  game: {
    settings: { muteAudio: boolean };
    addSettingsChangeListener(react: () => void): void;
    loadingStop(): unknown;
    gameplayStart(): unknown;
    gameplayStop(): unknown;
    setGameContext(context: object): unknown;
    clearGameContext(): unknown;
    happytime(): unknown;
    reportGameCompletedPercentage(percent: number): unknown;
  };
  ad: { requestAd(type: string, callbacks: AdCallbacks): unknown };
  /** A store of the portal's own for each of its players. It throws while it is off. */
  data: Pick<Storage, "getItem" | "setItem" | "removeItem">;
  user: { addAuthListener?(react: () => void): void };
}

declare global {
  var CrazyGames: { SDK?: Kit } | undefined;
  /** The kit's start, where the page's head has begun it. */
  var __cgSdkInit: Promise<unknown> | undefined;
}

export const kit = () => globalThis.CrazyGames?.SDK as Kit;

/** What has passed between the two on this page. */
export const portal = {
  /** The kit has started, and serves here. */
  ready: false,
  /** What the kit calls this place. */
  env: "",
  /** The latest lines, each "{ms} {text}" on the page's clock. */
  log: [] as string[],
  state: {
    /** The portal believes that the pilot plays. */
    playing: false,
    /** It is still to hear of a pause, when the page has the focus again. */
    stopWaiting: false,
    loadingStopped: false,
    adBusy: false,
    adMuted: false,
    /** The portal's own mute is on. */
    sdkMuted: false,
    /** Whether ads are served here; unknown until one was asked for. */
    adsWork: undefined as boolean | undefined,
    /** Since the epoch, in ms: the last ad between two runs, or the start of any. */
    lastAdAt: 0,
    /** The revive was offered in this run. */
    reviveUsed: false,
    deathShown: false,
    /** The run's coins were doubled. */
    doubled: false,
    /** The portal keeps saves here. */
    dataOn: false,
    /** The save that it has, as JSON. */
    lastPushed: "",
    reportedPct: -1,
    /** What it was last told of the run, as JSON. */
    context: "",
    /** Since the epoch, in ms. */
    lastHappy: 0,
  },
};

const MOST_LINES = 80;

export function log(text: string): void {
  portal.log.push(`${Math.round(performance.now())} ${text}`);
  if (portal.log.length > MOST_LINES) portal.log.shift();
}

/** What went wrong, for the log. */
export function reasonOf(error: unknown): string {
  const { code, message } = (error ?? {}) as { code?: string; message?: string };
  return String(code || message || error);
}

/** Tells the kit something; a failure is its own. */
export async function tell(act: (kit: Kit) => unknown, failed: () => void = () => {}): Promise<void> {
  try {
    await act(kit());
  } catch {
    failed();
  }
}
