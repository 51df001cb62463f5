/**
 * Operations: functions whose behaviour other folders can change, or that lower folders must be able to call.
 *
 *     define("getMaxArmor", (level) => 60 + 8 * level);                               // the body
 *     wrap("getMaxArmor", "<layer>", (next) => (level) => 1.1 * next(level));         // a layer around it
 *     ops.getMaxArmor(3);                                                             // a call, through all layers
 *
 * The order of the layers is fixed in layers.ts. Use an ordinary exported function if nobody wraps it and everybody who
 * needs it can import it, and a moment (moments.ts) if you only want to know that something happened.
 */
import { contained } from "./contained";
import { type LayerName, layerPosition } from "./layers";

/** The signature of each operation. Modules declare it next to the body, by declaration merging. */
// biome-ignore lint/suspicious/noEmptyInterface: modules add their operations to it
export interface Operations {}

type OperationName = keyof Operations & string;
type Parameters_<K extends OperationName> = Operations[K] extends (...args: infer A) => unknown ? A : never;
type Result_<K extends OperationName> = Operations[K] extends (...args: never[]) => infer R ? R : never;
type AnyFunction = (...args: unknown[]) => unknown;

interface Layer {
  name: LayerName;
  position: number;
  make: (next: AnyFunction) => AnyFunction;
}

interface Entry {
  body?: AnyFunction;
  layers: Layer[];
  isLoop?: boolean;
}

const entries = new Map<string, Entry>();

/**
 * All operations, with their layers. Always call them as `ops.name()`: a copy in a variable misses layers that are
 * added later.
 */
export const ops = {} as Operations;

function entryOf(name: string): Entry {
  let entry = entries.get(name);
  if (!entry) {
    entry = { layers: [] };
    entries.set(name, entry);
  }
  return entry;
}

/** Nests the layers. This happens only when one is added, so that calls cost nothing extra. */
function rebuild(name: string, entry: Entry): void {
  if (!entry.body) return;
  let chain = entry.body;
  for (const layer of entry.layers) {
    chain = entry.isLoop ? containedLayer(name, layer, chain) : layer.make(chain);
  }
  (ops as unknown as Record<string, AnyFunction>)[name] = chain;
}

/** Defines the body of an operation. There must be exactly one. */
export function define<K extends OperationName>(name: K, body: Operations[K]): void {
  const entry = entryOf(name);
  if (entry.body) throw new Error(`Operation "${name}" has two bodies.`);
  entry.body = body as AnyFunction;
  rebuild(name, entry);
}

/** Defines an operation of the main loop, which returns nothing. Layers around it that throw don't stop the game. */
export function defineLoop<K extends OperationName>(name: K, body: Operations[K]): void {
  entryOf(name).isLoop = true;
  define(name, body);
}

function containedLayer(name: string, layer: Layer, next: AnyFunction): AnyFunction {
  let hasFailed = false;
  let progress = "before next";
  const layered = layer.make((...args) => {
    progress = "in next";
    next(...args);
    progress = "after next";
  });
  return (...args) => {
    progress = "before next";
    try {
      layered(...args);
    } catch (error) {
      if (progress === "in next") throw error; // it isn't this layer's own
      if (!hasFailed) console.error(`The layer ${layer.name} around ${name} failed:`, error);
      hasFailed = true;
      if (progress === "before next") next(...args);
    }
  };
}

/**
 * Puts a layer around an operation. It can change the arguments and the result, or not call `next` at all. Pass on all
 * arguments, including those that the layer doesn't need: others do.
 */
export function wrap<K extends OperationName>(
  name: K,
  layer: LayerName,
  make: (next: Operations[K]) => Operations[K],
): void {
  const entry = entryOf(name);
  const position = layerPosition(layer);
  if (entry.layers.some((known) => known.name === layer)) {
    throw new Error(`Layer "${layer}" wraps "${name}" twice.`);
  }
  const added: Layer = { name: layer, position, make: make as unknown as Layer["make"] };
  const index = entry.layers.findIndex((known) => known.position > position);
  entry.layers.splice(index < 0 ? entry.layers.length : index, 0, added);
  rebuild(name, entry);
}

/** Runs a function before an operation. It can't change the arguments. */
export function before<K extends OperationName>(
  name: K,
  layer: LayerName,
  react: (...args: Parameters_<K>) => void,
): void {
  const guarded = contained(`${layer}, which reacts to ${name},`, react as AnyFunction);
  wrap(name, layer, (next) => {
    const inner = next as AnyFunction;
    return ((...args: unknown[]) => {
      guarded(...args);
      return inner(...args);
    }) as Operations[K];
  });
}

/** Runs a function after an operation, with the result as its first argument. It can't replace the result. */
export function after<K extends OperationName>(
  name: K,
  layer: LayerName,
  react: (result: Result_<K>, ...args: Parameters_<K>) => void,
): void {
  const guarded = contained(`${layer}, which reacts to ${name},`, react as AnyFunction);
  wrap(name, layer, (next) => {
    const inner = next as AnyFunction;
    return ((...args: unknown[]) => {
      const result = inner(...args);
      guarded(result, ...args);
      return result;
    }) as Operations[K];
  });
}

/** Throws if a layer wraps an operation that has no body. Called at start-up, when all modules have run. */
export function checkOperations(): void {
  for (const [name, entry] of entries) {
    if (!entry.body) {
      throw new Error(`Layer "${entry.layers[0]?.name}" wraps the unknown operation "${name}".`);
    }
  }
}

/** Names of all operations, for the console. */
export function operationNames(): string[] {
  return [...entries.keys()];
}
