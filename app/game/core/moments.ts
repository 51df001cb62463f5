/**
 * Moments: events that any folder can listen to, such as `on("runStarted", () => …)`. Listeners can't change what
 * happened, so their order rarely matters. To change a result, wrap an operation instead (operations.ts).
 */

import type { Object3D } from "three";
import { contained } from "./contained";
import type { EnemyRecord, PlayerProjectileRecord, VirizaRecord } from "./state/records";

/** How a meteor or an enemy left the field. "withdrew": it was removed because it kept the wave from ending. */
type Ending = "shot" | "crashed" | "withdrew";

/** All moments, with the arguments of their listeners. */
interface Moments {
  // ---- The page ---------------------------------------------------------------
  /** Before anything is built. Load stored choices here that the scene depends on. */
  starting(): void;
  /** The scene is built. Add elements and meshes here. */
  ready(): void;
  /** The loading screen has gone. */
  bootEnded(): void;
  /** A dialog or a portal's ad has opened. */
  gameCovered(): void;
  settingsChanged(): void;
  qualityChanged(): void;
  /** Lights, shadows or materials have changed, so the shaders have to be compiled again. */
  shadersChanged(): void;
  /** The deck that is shown without the carrier's model has been built. */
  plainDeckBuilt(): void;
  /** The size of the window or of the HUD has changed. */
  layoutChanged(): void;
  /** The player has changed a key, or uses another input device. */
  controlsChanged(): void;
  volumeChanged(): void;
  /** The camera's field of view has been fitted to the window. */
  cameraFramed(): void;
  /** The audio context exists. */
  audioOpened(): void;
  /** The loading screen has gone, and the browser has time. Load sound files here. */
  soundsWanted(): void;
  /** An object has left the scene for good. */
  objectDisposed(object: Object3D): void;
  /** The pilot's record is about to be saved. Listeners may still change it. */
  savingProgress(): void;
  progressSaved(): void;
  /** The same for the run's score, which is saved after each wave and at the end of a run. */
  savingScore(): void;

  // ---- Each frame and step ------------------------------------------------------
  /** Start of a frame, before its simulation steps. `frameScale` is the frame's length in steps. */
  frameStart(now: number, frameScale: number): void;
  /** Every frame, after its simulation steps. Also runs while a menu is open. */
  frame(now: number, frameScale: number): void;
  /** The same for effects of the fight: while it is paused, `now` stands still and `frameScale` is 0. */
  runFrame(now: number, frameScale: number): void;
  /** After each simulation step of a run, including those during a countdown. */
  runStep(now: number): void;
  /** Just before the scene is rendered. */
  draw(now: number): void;
  /** Update what the cockpit shows. Ten times per second. */
  hudUpdate(): void;

  // ---- A run --------------------------------------------------------------------
  /** A run is about to start. The state of the previous one is still there. */
  runStarting(): void;
  runStarted(): void;
  /** The run is over for good. Its state is still there. */
  runEnding(): void;
  runEnded(message: string): void;
  /** The last sector is cleared. */
  campaignWon(): void;
  /** The scene has changed to this sector's colours. `quiet` at the start of a run: no messages then. */
  sectorShown(index: number, quiet: boolean): void;
  /** The next sector of the run has begun. Not emitted for the first one. */
  sectorStarted(): void;
  /** The boss is dead and no other enemy is left. The sector is cleared a moment later, when its report opens. */
  sectorWon(): void;
  sectorCleared(): void;
  wavePrepared(): void;
  waveCleared(): void;
  /** The countdown to the next wave has begun. */
  breakStarted(): void;
  /** The countdown is over. `run.waveIndex` is still that of the previous wave. */
  breakEnded(): void;
  checkpointOpened(): void;
  /** Its cards have been drawn, for the first time or again. */
  checkpointDrawn(): void;
  /** All objects of the run are removed from the field, for example before a new run. */
  fieldCleared(): void;

  // ---- The ship -----------------------------------------------------------------
  dashed(now: number): void;
  abilityUsed(): void;
  /** A hit has cost armor or hull points. */
  shipHurt(): void;
  perfectDodge(coins: number): void;
  shipBuilt(): void;
  shotFired(shot: PlayerProjectileRecord, now: number): void;
  /** A flash covers the screen for this long. `id` is that of its element. */
  screenFlashed(id: string, ms: number): void;

  // ---- Meteors, raiders and bosses ------------------------------------------------
  /** A meteor hits the deck. */
  meteorLands(meteor: VirizaRecord): void;
  /** It has left the field. Emitted once for each meteor. */
  meteorDestroyed(meteor: VirizaRecord, ending: Ending): void;
  enemyFires(enemy: EnemyRecord): void;
  enemyHit(enemy: EnemyRecord, color: number): void;
  /** It has left the field. Emitted once for each enemy. */
  enemyDestroyed(enemy: EnemyRecord, ending: Ending): void;
  comboRaised(): void;

  // ---- Menus --------------------------------------------------------------------
  menuOpened(): void;
  menuClosed(): void;
  menuPageOpened(page: string): void;
  menusDrawn(): void;
  /** The connection's state or the data received over it has changed. */
  onlineChanged(): void;
}

type MomentName = keyof Moments & string;
type Listener<K extends MomentName> = Moments[K] extends (...args: infer A) => void ? (...args: A) => void : never;
type AnyListener = (...args: unknown[]) => void;

interface Entry {
  listener: AnyListener;
  order: number;
}

const listeners = new Map<string, Entry[]>();

/** For the few listeners that must run before or after all others. */
const ORDERS = { first: -1, any: 0, last: 1 };

/** Calls the listener each time this happens. There is no way to remove it. */
export function on<K extends MomentName>(
  name: K,
  listener: Listener<K>,
  { order = "any" }: { order?: keyof typeof ORDERS } = {},
): void {
  const entries = listeners.get(name) ?? [];
  listeners.set(name, entries);
  const entry = { listener: contained(`A listener to "${name}"`, listener as AnyListener), order: ORDERS[order] };
  const index = entries.findIndex((other) => other.order > entry.order);
  entries.splice(index < 0 ? entries.length : index, 0, entry);
}

/**
 * Calls all listeners. If one throws, its first error is logged, and the others still run. It is called again the next
 * time: a listener that fails for one odd meteor is still needed for all others.
 */
export function emit<K extends MomentName>(name: K, ...args: Parameters<Listener<K>>): void {
  const entries = listeners.get(name);
  if (!entries) return;
  for (const entry of entries) entry.listener(...args);
}
