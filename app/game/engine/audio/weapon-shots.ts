/** The sound of the pilot's guns: one for each volley, and never more than the ear can take. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { exposeToConsole } from "../../core/console-names";
import { audibleContext } from "./context";
import { play } from "./layers";
import { vary } from "./noise";
import { getAudioOutput } from "./sound-outputs";
import { earTime, mayPlay } from "./throttle";
import { weaponBus } from "./weapon-bus";
import { loadRecordings, playRecording } from "./weapon-recordings";
import { shotLayers, weaponSound } from "./weapon-shots.data";

/** Most shots that start within this time, all guns together. */
const CROWD_MS = 90;
const CROWD = 7;
/** When the last shots started, the oldest first. */
const recent: number[] = [];

/** Whether a weapon's shot may be heard now; if so, it counts. */
export function mayFire(id: string): boolean {
  const now = earTime();
  while (recent.length > 0 && now - (recent[0] as number) >= CROWD_MS) recent.shift();
  if (recent.length >= CROWD || !mayPlay(`weapon-${id}`, weaponSound(id).gapMs)) return false;
  recent.push(now);
  return true;
}

/** One volley of a weapon. */
export function playWeaponFireSound(weapon: { id?: string }): void {
  const context = audibleContext();
  const output = getAudioOutput();
  if (!context || !output) return;
  loadRecordings(context);
  const id = (weapon.id || "pulse").toLowerCase();
  if (mayFire(id)) playShot(id, output, context.currentTime + 0.003);
}

const counts = new Map<string, number>();

/** Plays one shot at a time of the output's context. */
export function playShot(id: string, output: AudioNode, at: number, { volume = 1, synth = false } = {}): void {
  const count = (counts.get(id) ?? 0) + 1;
  counts.set(id, count);
  const { drawn, recorded } = weaponSound(id);
  if (!synth) {
    if (playRecording(id, output, at, volume * recorded * vary(0.92, 1.04))) return;
    // A drawn shot takes ten times the nodes of a recording.
    if (runtimeProfile.isMobile) return;
  }
  const level = volume * drawn * vary(0.9, 1.04);
  play(weaponBus(output).shots, shotLayers(id, { level, pitch: vary(0.97, 1.03), count }), at);
}

exposeToConsole({ playWeaponFireSound });
