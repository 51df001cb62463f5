/** The pilots' profiles. Each upload names the revision that it knows; one that knows an older one is told the present. */
import { join } from "node:path";
import { JsonFolder } from "./json-folder.ts";
import { Refusal } from "./router.ts";

/** Which upload this is: the page that sends it, and its number there. */
export interface UploadMark {
  sessionId: string;
  number: number;
}

export interface StoredProfile {
  profile: object | null;
  revision: number;
  /**
   * The last upload of each page that was taken. A page whose answer was lost, or
   * that closed before it came, finds out here.
   */
  uploads: Record<string, number>;
}

/** Pages whose last upload is remembered. */
const MAX_PAGES = 50;

export class Profiles {
  readonly #files: JsonFolder<StoredProfile>;
  /** Uploads of one account take turns, so that two never see the same revision. */
  readonly #turns = new Map<string, Promise<unknown>>();

  constructor(dataDir: string) {
    this.#files = new JsonFolder(join(dataDir, "profiles"));
  }

  async get(accountId: string): Promise<StoredProfile> {
    return (await this.#files.read(accountId)) ?? { profile: null, revision: 0, uploads: {} };
  }

  put(accountId: string, profile: object, revision: number, mark: UploadMark): Promise<StoredProfile> {
    const turn = (this.#turns.get(accountId) ?? Promise.resolve())
      .catch(() => {})
      .then(async () => {
        const present = await this.get(accountId);
        if (present.revision !== revision) throw new Refusal(409, "profile-conflict", { ...present });
        const next = { profile, revision: revision + 1, uploads: withMark(present.uploads, mark) };
        await this.#files.write(accountId, next);
        return next;
      });
    this.#turns.set(accountId, turn);
    const leave = () => {
      if (this.#turns.get(accountId) === turn) this.#turns.delete(accountId);
    };
    turn.then(leave, leave);
    return turn;
  }

  remove(accountId: string): void {
    this.#files.remove(accountId).catch(console.error);
  }

  settled(): Promise<void> {
    return this.#files.settled();
  }
}

function withMark(uploads: Record<string, number>, { sessionId, number }: UploadMark): Record<string, number> {
  if (!sessionId) return uploads;
  const others = Object.entries(uploads).filter(([id]) => id !== sessionId);
  return Object.fromEntries([...others, [sessionId, number]].slice(-MAX_PAGES));
}
