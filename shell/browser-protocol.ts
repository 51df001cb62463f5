/**
 * Talks to a browser in its DevTools protocol, through two pipes of its process. Messages are JSON, each followed by a
 * zero byte. If either side ends, the pipes close and the other side notices.
 */
import type { Readable, Writable } from "node:stream";

// biome-ignore lint/suspicious/noExplicitAny: the protocol's own records; each caller knows their fields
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
  readonly #waiting = new Map<number, (response: Message) => void>();
  readonly #listeners = new Map<string, Listener>();
  readonly #out: Writable;

  constructor(out: Writable, into: Readable) {
    this.#out = out;
    out.on("error", () => this.#end());
    let rest = "";
    into.setEncoding("utf8").on("data", (text: string) => {
      const messages = (rest + text).split("\0");
      rest = messages.pop() ?? "";
      for (const message of messages) this.#receive(JSON.parse(message));
    });
    into.on("close", () => this.#end());
  }

  #receive({ id, method, params = {}, sessionId, ...response }: Message): void {
    if (method) {
      this.#listeners.get(method)?.(params, sessionId);
    } else if (id) {
      this.#waiting.get(id)?.(response);
      this.#waiting.delete(id);
    }
  }

  #end(): void {
    for (const response of this.#waiting.values()) response({ error: { message: "The browser has ended." } });
    this.#waiting.clear();
  }

  /** Sends a command to the browser, or to the page of a session. */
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

  /** Sets the listener for an event. There is only one for each. */
  on(event: string, listener: Listener): void {
    this.#listeners.set(event, listener);
  }
}
