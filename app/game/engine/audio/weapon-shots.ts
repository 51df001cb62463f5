/** Plays the player's weapon sounds: one per volley, and never too many at once. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { exposeToConsole } from "../../core/console-names";
import { audibleContext } from "./context";
import { vary } from "./noise";
import { getAudioOutput } from "./sound-outputs";
import { playLayers } from "./synth";
import { claimSound, realTime } from "./throttle";
import { weaponBus } from "./weapon-bus";
import { loadRecordings, playRecording } from "./weapon-recordings";
import { shotLayers, weaponSound } from "./weapon-shots.data";

/** At most this many shots start within the window, over all weapons. */
const MAX_SHOTS = 7;
const WINDOW_MS = 90;
/** Start times of the shots within the window, oldest first. */
const recent: number[] = [];

/** Returns true if a weapon's shot may sound now, and then counts it towards the limits. */
export function claimShotSound(id: string): boolean {
  const now = realTime();
  while (recent.length > 0 && now - (recent[0] as number) >= WINDOW_MS) recent.shift();
  if (recent.length >= MAX_SHOTS || !claimSound(`weapon-${id}`, weaponSound(id).gapMs)) return false;
  recent.push(now);
  return true;
}

/** Plays the sound of one volley. */
export function playWeaponFireSound(weapon: { id?: string }): void {
  const context = audibleContext();
  const output = getAudioOutput();
  if (!context || !output) return;
  loadRecordings(context);
  const id = (weapon.id || "pulse").toLowerCase();
  if (claimShotSound(id)) playShot(id, output, context.currentTime + 0.003);
}

const counts = new Map<string, number>();

/** Plays one shot; `at` is a time on the context's clock, `synth` skips the recording. */
export function playShot(id: string, output: AudioNode, at: number, { volume = 1, synth = false } = {}): void {
  const count = (counts.get(id) ?? 0) + 1;
  counts.set(id, count);
  const { synthesized, recorded } = weaponSound(id);
  if (!synth) {
    if (playRecording(id, output, at, volume * recorded * vary(0.92, 1.04))) return;
    // A synthesized shot needs ten times as many audio nodes as a recording, too many for phones.
    if (runtimeProfile.isMobile) return;
  }
  const level = volume * synthesized * vary(0.9, 1.04);
  playLayers(weaponBus(output).shots, shotLayers(id, { level, pitch: vary(0.97, 1.03), count }), at);
}

exposeToConsole({ playWeaponFireSound });
