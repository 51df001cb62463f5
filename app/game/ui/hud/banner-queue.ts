/**
 * Decides which banner is visible. Only the most important one is shown. An interrupted banner comes back later if it is
 * still true.
 */

/** What banners can be about, most important first. */
const BANNER_SUBJECTS = [
  /** Immediate threats: a boss attack, the ship or a teammate is down, the carrier is almost destroyed. */
  "danger",
  /** The boss appears, changes its phase, hides behind its drones, or dies. */
  "boss",
  "countdown",
  /** Missions and sector events, with instructions. */
  "mission",
  /** Something new or unlocked. */
  "discovery",
  "hint",
  /** The start of a run, and news about the squad. */
  "run",
] as const;

export type BannerSubject = (typeof BANNER_SUBJECTS)[number];

export interface Banner {
  /** The element's id on the page. A new banner replaces the one with the same id and the same subject. */
  id: string;
  about: BannerSubject;
  /** A small line above the title. */
  kicker?: string;
  title: string;
  /** One line that says what to do. Text or a template. */
  text?: unknown;
  /** A template below the text, such as a bar. */
  foot?: unknown;
  /** CSS colour of the title and the lines. The sector's accent colour by default. */
  color?: string;
  /** How long it is visible, 1800 ms by default. Use Infinity with `isTrue`. */
  ms?: number;
  /** The banner ends as soon as this returns false, even while it waits. */
  isTrue?: () => boolean;
  /** Called once at the end. `wasRead` is false if the pilot had too little time to read it. */
  onEnd?: (wasRead: boolean) => void;
}

interface QueuedBanner {
  banner: Banner;
  leftMs: number;
  waitedMs: number;
}

/** A banner with less time left doesn't come back. */
const MIN_LEFT_MS = 1000;
/** A banner that has waited longer is dropped, unless it lasts until it is no longer true. */
const MAX_WAIT_MS = 8000;
const DEFAULT_MS = 1800;

/** 0 is the most important subject. */
const rankOf = (banner: Banner) => BANNER_SUBJECTS.indexOf(banner.about);

/** Countdowns are long, so a discovery may interrupt them although it is less important. */
function interrupts(banner: Banner, current: Banner): boolean {
  return rankOf(banner) <= rankOf(current) || (banner.about === "discovery" && current.about === "countdown");
}

export class BannerQueue {
  #current: QueuedBanner | null = null;
  /** In the order in which they began to wait. */
  #waiting: QueuedBanner[] = [];

  get current(): Banner | null {
    return this.#current?.banner ?? null;
  }

  add(banner: Banner): void {
    // The same id alone isn't enough: a boss's new phase must not remove the warning of its attack.
    this.#remove(({ id, about }) => id === banner.id && about === banner.about);
    const added = { banner, leftMs: banner.ms ?? DEFAULT_MS, waitedMs: 0 };
    if (this.#current && !interrupts(banner, this.#current.banner)) {
      this.#waiting.push(added);
      return;
    }
    if (this.#current) this.#waiting.push(this.#current);
    this.#current = added;
  }

  /** Removes a banner, visible or waiting. */
  end(id: string): void {
    this.#remove((banner) => banner.id === id);
  }

  clear(): void {
    this.#remove(() => true);
  }

  #remove(matches: (banner: Banner) => boolean): void {
    this.#keepWaiting(({ banner }) => !matches(banner));
    if (this.#current && matches(this.#current.banner)) this.#endCurrent(this.#current);
  }

  #keepWaiting(mayStay: (queued: QueuedBanner) => boolean): void {
    const removed = this.#waiting.filter((queued) => !mayStay(queued));
    if (removed.length === 0) return;
    this.#waiting = this.#waiting.filter((queued) => !removed.includes(queued));
    removed.forEach(reportEnd);
  }

  #endCurrent(current: QueuedBanner): void {
    this.#current = null;
    reportEnd(current);
  }

  /** Advances the time. Banners that `mayShow` rejects have to wait. */
  advance(ms: number, mayShow: (banner: Banner) => boolean = () => true): void {
    const current = this.#current;
    if (current) {
      current.leftMs -= ms;
      if (current.leftMs <= 0 || !isStillTrue(current)) this.#endCurrent(current);
      else if (!mayShow(current.banner)) {
        this.#waiting.push(current);
        this.#current = null;
      }
    }
    if (this.#waiting.length === 0) return;
    for (const queued of this.#waiting) queued.waitedMs += ms;
    this.#keepWaiting(
      (queued) => (queued.waitedMs <= MAX_WAIT_MS || !Number.isFinite(queued.leftMs)) && isStillTrue(queued),
    );
    if (this.#current) return;
    let next: QueuedBanner | undefined;
    for (const queued of this.#waiting) {
      if (queued.leftMs < MIN_LEFT_MS || !mayShow(queued.banner)) continue;
      if (!next || interrupts(queued.banner, next.banner)) next = queued;
    }
    if (!next) return;
    this.#waiting.splice(this.#waiting.indexOf(next), 1);
    this.#current = next;
  }
}

const isStillTrue = ({ banner }: QueuedBanner) => banner.isTrue?.() ?? true;
const reportEnd = ({ banner, leftMs }: QueuedBanner) => banner.onEnd?.(leftMs < MIN_LEFT_MS);
