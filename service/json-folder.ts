/** A folder of JSON files. Each is whole at any moment: a crash leaves the old content or the new, never half of one. */
import { mkdirSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { open, readFile, rename, rm } from "node:fs/promises";
import { join } from "node:path";

const UNFINISHED = ".new";

export class JsonFolder<Content> {
  /** The last writing of each file, which the next one waits for. */
  readonly #writing = new Map<string, Promise<void>>();

  constructor(readonly path: string) {
    mkdirSync(path, { recursive: true, mode: 0o700 });
    for (const file of readdirSync(path)) if (file.endsWith(UNFINISHED)) rmSync(join(path, file));
  }

  /** Everything in the folder. A file that somebody else has broken is reported and left alone. */
  all(): Content[] {
    return readdirSync(this.path).flatMap((file) => {
      try {
        return [JSON.parse(readFileSync(join(this.path, file), "utf8"))];
      } catch (error) {
        console.error(`${join(this.path, file)} cannot be read:`, error);
        return [];
      }
    });
  }

  /** `undefined` when there is no such file. Names come from the service, never from a request. */
  async read(name: string): Promise<Content | undefined> {
    await this.#writing.get(name)?.catch(() => {}); // whoever writes hears of a failure
    try {
      return JSON.parse(await readFile(this.#file(name), "utf8"));
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === "ENOENT") return undefined;
      throw error;
    }
  }

  /** Resolves once the content would survive a power cut. */
  write(name: string, content: Content): Promise<void> {
    const text = JSON.stringify(content);
    return this.#next(name, async () => {
      const unfinished = this.#file(name) + UNFINISHED;
      const file = await open(unfinished, "w", 0o600);
      try {
        await file.writeFile(text);
        await file.sync();
      } finally {
        await file.close();
      }
      await rename(unfinished, this.#file(name));
      await this.#syncFolder();
    });
  }

  remove(name: string): Promise<void> {
    return this.#next(name, () => rm(this.#file(name), { force: true }));
  }

  /** Resolves when nothing is being written. */
  async settled(): Promise<void> {
    await Promise.allSettled(this.#writing.values());
  }

  #file(name: string): string {
    return join(this.path, `${name}.json`);
  }

  #next(name: string, work: () => Promise<void>): Promise<void> {
    const done = (this.#writing.get(name) ?? Promise.resolve()).catch(() => {}).then(work);
    this.#writing.set(name, done);
    const forget = () => {
      if (this.#writing.get(name) === done) this.#writing.delete(name);
    };
    done.then(forget, forget);
    return done;
  }

  /** The renaming itself is on the disk only after this; some systems cannot do it, and need not. */
  async #syncFolder(): Promise<void> {
    const folder = await open(this.path, "r").catch(() => undefined);
    await folder?.sync().catch(() => {});
    await folder?.close();
  }
}
