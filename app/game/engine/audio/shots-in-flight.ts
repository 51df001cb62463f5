/** Attaches flight sounds to the player's projectiles and stops them when the projectiles are gone. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { on } from "../../core/moments";
import type { PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { audibleContext } from "./context";
import { FlightSoundVoice } from "./flight-sound";
import { FLIGHT_SOUNDS } from "./flight-sounds.data";
import { getAudioOutput } from "./sound-outputs";
import { realTime } from "./throttle";
import { weaponBus } from "./weapon-bus";

/** Maximum projectiles heard at once, over all weapons. */
const MAX_VOICES = 8;
const LEVEL = 0.4;
/** Distances from the ship, in units, at which a shot sounds farthest and is panned fully to one side. */
const MAX_DISTANCE = 20;
const PAN_DISTANCE = 8;
/** How often to check for a stalled simulation. */
const CHECK_MS = 250;

export const audibleShots = new Map<PlayerProjectileRecord, FlightSoundVoice>();
/** Ended voices by weapon, for reuse. */
const spareVoices = new Map<string, FlightSoundVoice[]>();
/** All flight sounds stop when there was no simulation step for this long, since the game is paused then. */
export const flightSettings = { stallMs: 400 };
let lastStepAt = 0;

on("shotFired", (shot) => {
  const context = run.gameRunning && !runtimeProfile.isMobile ? audibleContext() : null;
  const output = getAudioOutput();
  if (!context || !output) return;
  const id = shot.weaponId.toLowerCase();
  if (!canHearAnother(id, [...audibleShots.values()])) return;
  const voice = spareVoices.get(id)?.pop() ?? new FlightSoundVoice(weaponBus(output).shots, id);
  audibleShots.set(shot, voice.start(context.currentTime + 0.005, LEVEL));
});

/** Whether there is a free voice for one more projectile of this weapon. */
export function canHearAnother(id: string, heard: readonly { id: string }[]): boolean {
  const maxVoices = FLIGHT_SOUNDS.get(id)?.maxVoices ?? 0;
  return heard.length < MAX_VOICES && heard.filter((other) => other.id === id).length < maxVoices;
}

/** Moves the sounds with their projectiles; called every simulation step. */
export function updateShotSounds(): void {
  lastStepAt = realTime();
  if (audibleShots.size === 0) return;
  const context = run.gameRunning ? audibleContext() : null;
  if (!context) {
    silenceShots();
    return;
  }
  for (const [shot, voice] of audibleShots) {
    if (run.projectiles.includes(shot)) {
      follow(shot, voice, context.currentTime);
    } else {
      // A hit cuts the sound short, a miss fades it out.
      endVoice(voice, context.currentTime, shot.hitTargets.size > 0 ? 0.04 : 0.15);
      audibleShots.delete(shot);
    }
  }
}

function follow(shot: PlayerProjectileRecord, voice: FlightSoundVoice, now: number): void {
  const { position } = shot.mesh;
  const ship = stage.player.position;
  voice.set(now, position.distanceTo(ship) / MAX_DISTANCE, (position.x - ship.x) / PAN_DISTANCE);
}

function endVoice(voice: FlightSoundVoice, now: number, fade: number): void {
  voice.stop(now, fade, () => {
    const spare = spareVoices.get(voice.id);
    if (spare) spare.push(voice);
    else spareVoices.set(voice.id, [voice]);
  });
}

function silenceShots(): void {
  const now = stage.audioContext?.currentTime ?? 0;
  for (const voice of audibleShots.values()) endVoice(voice, now, 0.12);
  audibleShots.clear();
}

on("ready", () => {
  setInterval(() => {
    if (audibleShots.size > 0 && realTime() - lastStepAt > flightSettings.stallMs) silenceShots();
  }, CHECK_MS);
});
