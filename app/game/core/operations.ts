/**
 * Operations: the named things that more than one room has a say in, and the
 * layers that other rooms put round them. A chain is built when a layer is
 * added, so a call costs no more than the functions in it.
 */
import { type LayerName, layerPlace } from "./layers";

/** Every operation's signature; each stands beside its body, by declaration merging. */
// biome-ignore lint/suspicious/noEmptyInterface: rooms add their operations to it
export interface Operations {}

export type OperationName = keyof Operations & string;
type Parameters_<K extends OperationName> = Operations[K] extends (...args: infer A) => unknown ? A : never;
type Result_<K extends OperationName> = Operations[K] extends (...args: never[]) => infer R ? R : never;
type AnyFunction = (...args: unknown[]) => unknown;

interface Layer {
  name: LayerName;
  place: number;
  make: (next: AnyFunction) => AnyFunction;
}

interface Entry {
  body?: AnyFunction;
  layers: Layer[];
}

const entries = new Map<string, Entry>();

/** The operations as they are now, all layers included. Call them through `ops`: a kept function misses later layers. */
export const ops = {} as Operations;

function entryOf(name: string): Entry {
  let entry = entries.get(name);
  if (!entry) {
    entry = { layers: [] };
    entries.set(name, entry);
  }
  return entry;
}

function rebuild(name: string, entry: Entry): void {
  if (!entry.body) return;
  let chain = entry.body;
  for (const layer of entry.layers) chain = layer.make(chain);
  (ops as unknown as Record<string, AnyFunction>)[name] = chain;
}

/** Gives an operation its body. Each has exactly one. */
export function define<K extends OperationName>(name: K, body: Operations[K]): void {
  const entry = entryOf(name);
  if (entry.body) throw new Error(`Operation "${name}" has two bodies.`);
  entry.body = body as AnyFunction;
  rebuild(name, entry);
}

/** Puts a layer round an operation. It may change arguments and result, or not call `next` at all. */
export function wrap<K extends OperationName>(
  name: K,
  layer: LayerName,
  make: (next: Operations[K]) => Operations[K],
): void {
  const entry = entryOf(name);
  const place = layerPlace(layer);
  if (entry.layers.some((known) => known.name === layer)) {
    throw new Error(`Layer "${layer}" wraps "${name}" twice.`);
  }
  const added: Layer = { name: layer, place, make: make as unknown as Layer["make"] };
  const at = entry.layers.findIndex((known) => known.place > place);
  entry.layers.splice(at < 0 ? entry.layers.length : at, 0, added);
  rebuild(name, entry);
}

/** Reacts before an operation runs. It cannot change anything about the call. */
export function before<K extends OperationName>(
  name: K,
  layer: LayerName,
  react: (...args: Parameters_<K>) => void,
): void {
  const guarded = guard(name, layer, react as AnyFunction);
  wrap(name, layer, (next) => {
    const inner = next as AnyFunction;
    return ((...args: unknown[]) => {
      guarded(...args);
      return inner(...args);
    }) as Operations[K];
  });
}

/** Reacts after an operation has run, with its result first. It cannot change the result. */
export function after<K extends OperationName>(
  name: K,
  layer: LayerName,
  react: (result: Result_<K>, ...args: Parameters_<K>) => void,
): void {
  const guarded = guard(name, layer, react as AnyFunction);
  wrap(name, layer, (next) => {
    const inner = next as AnyFunction;
    return ((...args: unknown[]) => {
      const result = inner(...args);
      guarded(result, ...args);
      return result;
    }) as Operations[K];
  });
}

/** A reaction that fails is reported once and stops nobody. */
function guard(name: string, layer: string, react: AnyFunction): AnyFunction {
  let reported = false;
  return (...args) => {
    try {
      react(...args);
    } catch (error) {
      if (!reported) console.error(`${layer} failed after or before ${name}:`, error);
      reported = true;
    }
  };
}

/** Start-up calls this once everything is registered: a layer round an unknown operation is a mistake. */
export function checkOperations(): void {
  for (const [name, entry] of entries) {
    if (!entry.body) {
      throw new Error(`Layer "${entry.layers[0]?.name}" wraps the unknown operation "${name}".`);
    }
  }
}

/** All operations by name, for the test surface. */
export function operationNames(): string[] {
  return [...entries.keys()];
}
