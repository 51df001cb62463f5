/** The pilots' profiles. Each upload names the revision that it knows; one that knows an older one is told the present. */
import { join } from "node:path";
import { JsonFolder } from "./json-folder.ts";
import { Refusal } from "./router.ts";

export interface StoredProfile {
  profile: object | null;
  revision: number;
}

export class Profiles {
  readonly #files: JsonFolder<StoredProfile>;
  /** Uploads of one account take turns, so that two never see the same revision. */
  readonly #turns = new Map<string, Promise<unknown>>();

  constructor(dataDir: string) {
    this.#files = new JsonFolder(join(dataDir, "profiles"));
  }

  async get(accountId: string): Promise<StoredProfile> {
    return (await this.#files.read(accountId)) ?? { profile: null, revision: 0 };
  }

  put(accountId: string, profile: object, revision: number): Promise<StoredProfile> {
    const turn = (this.#turns.get(accountId) ?? Promise.resolve())
      .catch(() => {})
      .then(async () => {
        const present = await this.get(accountId);
        if (present.revision !== revision) throw new Refusal(409, "profile-conflict", { ...present });
        const next = { profile, revision: revision + 1 };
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
