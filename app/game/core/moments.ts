/**
 * Moments: things that happen, told to all who listen. A listener changes nothing about the event and needs no place in
 * the list of layers; whoever changes a result is a layer (operations.ts).
 */

import type { Object3D } from "three";
import type { EnemyRecord, PlayerProjectileRecord, VirizaRecord } from "./state/records";

/** How a meteor or an enemy ended: shot down, crashed into something, or withdrawn from a wave that it kept open. */
export type Ending = "shot" | "crashed" | "withdrew";

/** All moments, with what their listeners are told. */
export interface Moments {
  // ---- The page ---------------------------------------------------------------
  /** Nothing is built yet: stored choices that the scene depends on are read now. */
  starting(): void;
  /** The scene stands. Elements and meshes are added now. */
  ready(): void;
  /** The overlay of the start has gone. */
  bootEnded(): void;
  settingsChanged(): void;
  qualityChanged(): void;
  /** The window's size or the HUD's has changed. */
  layoutChanged(): void;
  controlsChanged(): void;
  volumeChanged(): void;
  cameraFramed(): void;
  audioOpened(): void;
  soundsWanted(): void;
  savingScore(): void;
  objectDisposed(object: Object3D): void;
  savingProgress(): void;
  progressSaved(): void;

  // ---- Each frame and step ------------------------------------------------------
  /** A display frame begins, before its simulation steps. `frameScale` is the frame's length in steps. */
  frameStart(now: number, frameScale: number): void;
  /** In every display frame, after its steps: what moves behind menus, too. */
  frame(now: number, frameScale: number): void;
  /** The same for what belongs to the fight. While the run's clock stands, so does `now`, and `frameScale` is 0. */
  runFrame(now: number, frameScale: number): void;
  /** After each simulation step that is played, those of a countdown included. */
  runStep(now: number): void;
  /** Just before the scene is drawn. */
  draw(now: number): void;
  /** The cockpit shows new figures, ten times a second. */
  hudUpdate(): void;

  // ---- A run --------------------------------------------------------------------
  /** A run is about to begin; the last one's state is still there. */
  runStarting(): void;
  runStarted(): void;
  /** The run is over, and nothing saves it any more; its state is still there. */
  runEnding(): void;
  runEnded(message: string): void;
  /** The last sector is cleared. */
  campaignWon(): void;
  /** Carrier and sky look like this sector now; quietly at a run's start. */
  sectorShown(index: number, quiet: boolean): void;
  /** The next sector of a run has begun. */
  sectorStarted(): void;
  sectorCleared(): void;
  wavePrepared(): void;
  waveCleared(): void;
  /** The countdown to the next wave begins. */
  breakStarted(): void;
  /** The wave before it still counts as the present one. */
  breakEnded(): void;
  checkpointOpened(): void;
  checkpointDrawn(): void;
  /** Everything leaves the field: before a new run, and wherever else it starts afresh. */
  fieldCleared(): void;
  plainDeckBuilt(): void;

  // ---- The ship -----------------------------------------------------------------
  dashed(now: number): void;
  abilityUsed(): void;
  screenFlashed(id: string, ms: number): void;

  /** A hit has taken something of its armor or hull. */
  shipHurt(): void;
  perfectDodge(coins: number): void;
  shipBuilt(): void;
  shotFired(shot: PlayerProjectileRecord, now: number): void;

  // ---- Meteors, raiders and bosses ------------------------------------------------
  meteorLands(meteor: VirizaRecord): void;
  /** It has left play for good. */
  meteorDestroyed(meteor: VirizaRecord, ending: Ending): void;
  enemyFires(enemy: EnemyRecord): void;
  enemyHit(enemy: EnemyRecord, color: number): void;
  /** It has left play for good. */
  enemyDestroyed(enemy: EnemyRecord, ending: Ending): void;
  comboRaised(): void;

  // ---- Menus --------------------------------------------------------------------
  menuOpened(): void;
  menuClosed(): void;
  menuPageOpened(page: string): void;
  menusDrawn(): void;
  /** The connection's state has changed, or what comes over it. */
  onlineChanged(): void;
}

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
