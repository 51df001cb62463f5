/** Who speaks on the stage: one banner at a time, the weightiest first. What gives way comes back while it is still true. */

/** What banners tell of, weightiest first. */
const BANNER_SUBJECTS = [
  /** What hurts now: a boss's attack, the ship or a teammate down, the carrier nearly lost. */
  "danger",
  /** The boss comes, changes, hides behind its drones, dies. */
  "boss",
  "countdown",
  /** Missions and sector events, with what to do. */
  "mission",
  /** Something seen for the first time or unlocked. */
  "discovery",
  "hint",
  /** How a run begins, and news of the team. */
  "run",
] as const;

export type BannerSubject = (typeof BANNER_SUBJECTS)[number];

export interface Banner {
  /** The banner's id on the page. A newer one with the same id takes its place, if both are about the same. */
  id: string;
  about: BannerSubject;
  /** A small line above the title. */
  kicker?: string;
  title: string;
  /** What to do, in one line. Text, or anything that a template may hold. */
  text?: unknown;
  /** What stands below, such as a bar. */
  foot?: unknown;
  /** Colour of title and lines, as the page writes it; the sector's own without it. */
  color?: string;
  /** Milliseconds that it speaks; 1800 without a number. Infinity is for those that `isTrue` ends. */
  ms?: number;
  /** Ends the banner, shown or waiting, as soon as it answers false. */
  isTrue?: () => boolean;
  /** Called once when it is over, with whether it had its time. What is told only once counts as told by this. */
  onEnd?: (wasRead: boolean) => void;
}

interface Spoken {
  banner: Banner;
  /** Milliseconds that it still has to speak, and that it has waited. */
  left: number;
  waited: number;
}

/** Less than that is not worth coming back for, in ms. */
const LEAST_LEFT = 1000;
/** What has waited longer is forgotten, in ms; only what lasts until it is untrue comes back at any time. */
const LONGEST_WAIT = 8000;
const USUAL_MS = 1800;

export const rankOf = (banner: Banner) => BANNER_SUBJECTS.indexOf(banner.about);

/** Whether a newer banner goes before another. A countdown has time for a discovery, and counts on when that is told. */
function interrupts(banner: Banner, current: Banner): boolean {
  return rankOf(banner) <= rankOf(current) || (banner.about === "discovery" && current.about === "countdown");
}

export class BannerQueue {
  #current: Spoken | null = null;
  /** The newest last. */
  #waiting: Spoken[] = [];

  get current(): Banner | null {
    return this.#current?.banner ?? null;
  }

  add(banner: Banner): void {
    // A boss's news don't wipe out what it is about to do, nor the other way round.
    this.#remove(({ id, about }) => id === banner.id && about === banner.about);
    const added = { banner, left: banner.ms ?? USUAL_MS, waited: 0 };
    if (this.#current && !interrupts(banner, this.#current.banner)) {
      this.#waiting.push(added);
      return;
    }
    if (this.#current) this.#waiting.push(this.#current);
    this.#current = added;
  }

  /** Takes a banner back, whether it speaks or waits. */
  end(id: string): void {
    this.#remove((banner) => banner.id === id);
  }

  #remove(isMeant: (banner: Banner) => boolean): void {
    this.#keepWaiting(({ banner }) => !isMeant(banner));
    if (this.#current && isMeant(this.#current.banner)) this.#endCurrent(this.#current);
  }

  #keepWaiting(mayStay: (spoken: Spoken) => boolean): void {
    const gone = this.#waiting.filter((spoken) => !mayStay(spoken));
    if (gone.length === 0) return;
    this.#waiting = this.#waiting.filter((spoken) => !gone.includes(spoken));
    gone.forEach(tellEnd);
  }

  #endCurrent(current: Spoken): void {
    this.#current = null;
    tellEnd(current);
  }

  clear(): void {
    this.#remove(() => true);
  }

  /** Lets time pass. While `isHeard` says no to a banner, it waits. */
  pass(ms: number, isHeard: (banner: Banner) => boolean = () => true): void {
    const current = this.#current;
    if (current) {
      current.left -= ms;
      if (current.left <= 0 || !isStillTrue(current)) this.#endCurrent(current);
      else if (!isHeard(current.banner)) {
        this.#waiting.push(current);
        this.#current = null;
      }
    }
    if (this.#waiting.length === 0) return;
    for (const spoken of this.#waiting) spoken.waited += ms;
    this.#keepWaiting(
      (spoken) => (spoken.waited <= LONGEST_WAIT || !Number.isFinite(spoken.left)) && isStillTrue(spoken),
    );
    if (this.#current) return;
    let next: Spoken | undefined;
    for (const spoken of this.#waiting) {
      if (spoken.left < LEAST_LEFT || !isHeard(spoken.banner)) continue;
      if (!next || interrupts(spoken.banner, next.banner)) next = spoken;
    }
    if (!next) return;
    this.#waiting.splice(this.#waiting.indexOf(next), 1);
    this.#current = next;
  }
}

const isStillTrue = ({ banner }: Spoken) => banner.isTrue?.() ?? true;
const tellEnd = ({ banner, left }: Spoken) => banner.onEnd?.(left < LEAST_LEFT);
