/** Counts how far newcomers get, by day, kind of device and step. Nobody is named; a file for each day can be read. */
import { join } from "node:path";
import { JsonFolder } from "./json-folder.ts";

const PLATFORMS = ["windows", "android-app", "android-web", "mobile-web", "itch", "web"];
const STEPS = [
  ..."visit day2 week menu login-screen ready guest signin run-start wave1 sector2 run-end".split(" "),
  ..."tutorial-skipped guest-autostart".split(" "),
  ..."loading loading-screen run after-run menu".split(" ").map((stage) => `leave:${stage}`),
];
/** Steps come in bursts; the file is written once for so many ms of them. */
const WRITE_MS = 5000;

export class Newcomers {
  readonly #files: JsonFolder<Record<string, number>>;
  #day = "";
  #counts: Record<string, number> = {};
  #timer: NodeJS.Timeout | undefined;
  /** Steps are counted one after another: the first of a day reads what the file holds. */
  #turn: Promise<void> = Promise.resolve();

  constructor(dataDir: string) {
    this.#files = new JsonFolder(join(dataDir, "newcomers"));
  }

  /** Counts a step; what is none of them is left out. */
  count(platform: string, step: string, stage: string): void {
    const name = step === "leave" ? `leave:${stage}` : step;
    if (!PLATFORMS.includes(platform) || !STEPS.includes(name)) return;
    this.#turn = this.#turn.then(() => this.#add(`${platform} ${name}`)).catch(console.error);
  }

  async #add(key: string): Promise<void> {
    const day = new Date().toISOString().slice(0, 10);
    if (day !== this.#day) {
      await this.#write();
      this.#counts = (await this.#files.read(day)) ?? {};
      this.#day = day;
    }
    this.#counts[key] = (this.#counts[key] ?? 0) + 1;
    this.#timer ??= setTimeout(() => this.#write().catch(console.error), WRITE_MS).unref();
  }

  async #write(): Promise<void> {
    if (!this.#timer) return;
    clearTimeout(this.#timer);
    this.#timer = undefined;
    await this.#files.write(this.#day, this.#counts);
  }

  async settled(): Promise<void> {
    await this.#turn;
    await this.#write();
  }
}
