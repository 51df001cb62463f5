/**
 * Speaks with a browser in its own protocol, over two pipes of its process: JSON messages, each ended by a zero byte.
 * When one side ends, the other learns of it.
 */
import type { Readable, Writable } from "node:stream";

// biome-ignore lint/suspicious/noExplicitAny: the protocol's records, which each caller knows
export type Fields = Record<string, any>;

type Listener = (params: Fields, session: string | undefined) => void;

interface Message {
  id?: number;
  method?: string;
  params?: Fields;
  result?: Fields;
  error?: { message: string };
  sessionId?: string;
}

export class BrowserProtocol {
  #lastId = 0;
  readonly #waiting = new Map<number, (answer: Message) => void>();
  readonly #listeners = new Map<string, Listener>();
  readonly #out: Writable;

  constructor(out: Writable, into: Readable) {
    this.#out = out;
    out.on("error", () => this.#end());
    let rest = "";
    into.setEncoding("utf8").on("data", (text: string) => {
      const messages = (rest + text).split("\0");
      rest = messages.pop() ?? "";
      for (const message of messages) this.#take(JSON.parse(message));
    });
    into.on("close", () => this.#end());
  }

  #take({ id, method, params = {}, sessionId, ...answer }: Message): void {
    if (method) {
      this.#listeners.get(method)?.(params, sessionId);
    } else if (id) {
      this.#waiting.get(id)?.(answer);
      this.#waiting.delete(id);
    }
  }

  #end(): void {
    for (const answer of this.#waiting.values()) answer({ error: { message: "The browser has ended." } });
    this.#waiting.clear();
  }

  /** A command to the browser, or to the page of a session. */
  send(method: string, params: Fields = {}, sessionId?: string): Promise<Fields> {
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      this.#waiting.set(id, ({ result = {}, error }) =>
        error ? reject(new Error(`${method}: ${error.message}`)) : resolve(result),
      );
      if (this.#out.writable) this.#out.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
      else this.#end();
    });
  }

  /** One listener to a kind of event. */
  on(event: string, listener: Listener): void {
    this.#listeners.set(event, listener);
  }
}
