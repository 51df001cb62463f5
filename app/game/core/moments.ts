/**
 * Moments: things that happen, told to all who listen. A listener changes nothing about the event and needs no place in
 * the list of layers; whoever changes a result is a layer (operations.ts).
 */

/** Every moment's arguments. Each stands beside the code that emits it, by declaration merging. */
// biome-ignore lint/suspicious/noEmptyInterface: the game's files add their moments to it
export interface Moments {}

type MomentName = keyof Moments & string;
type Listener<K extends MomentName> = Moments[K] extends (...args: infer A) => void ? (...args: A) => void : never;
type AnyListener = (...args: unknown[]) => void;

interface Entry {
  listener: AnyListener;
  place: number;
  hasFailed: boolean;
}

const listeners = new Map<string, Entry[]>();

/** Where the order matters, a listener says so. All others may be called in any order. */
const PLACES = { first: -1, any: 0, last: 1 };

/** Calls the listener each time this happens. */
export function on<K extends MomentName>(
  name: K,
  listener: Listener<K>,
  { order = "any" }: { order?: keyof typeof PLACES } = {},
): void {
  const entries = listeners.get(name) ?? [];
  listeners.set(name, entries);
  const place = PLACES[order];
  const at = entries.findIndex((entry) => entry.place > place);
  const entry = { listener: listener as AnyListener, place, hasFailed: false };
  entries.splice(at < 0 ? entries.length : at, 0, entry);
}

/** Tells all listeners. One that fails is reported once and stops nobody. */
export function emit<K extends MomentName>(name: K, ...args: Parameters<Listener<K>>): void {
  const entries = listeners.get(name);
  if (!entries) return;
  for (const entry of entries) {
    try {
      entry.listener(...args);
    } catch (error) {
      if (!entry.hasFailed) console.error(`A listener to "${name}" failed:`, error);
      entry.hasFailed = true;
    }
  }
}
