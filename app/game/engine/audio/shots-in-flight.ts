/** Gives the pilot's shots their sound on the way, and takes it away when they are gone. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { on } from "../../core/moments";
import type { PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { audibleContext } from "./context";
import { FlightSoundVoice } from "./flight-sound";
import { FLIGHT_SOUNDS } from "./flight-sounds.data";
import { getAudioOutput } from "./sound-outputs";
import { earTime } from "./throttle";
import { weaponBus } from "./weapon-bus";

/** Most shots that are heard on their way, all guns together. */
const MOST = 8;
const LEVEL = 0.4;
/** Deck units at which a shot is far, and at which it is wholly to one side. */
const FAR = 20;
const ASIDE = 8;
/** Looks this often whether the shots still fly. */
const CHECK_MS = 250;

export const heardShots = new Map<PlayerProjectileRecord, FlightSoundVoice>();
/** Voices that have ended, by weapon, for the next shots. */
const spareVoices = new Map<string, FlightSoundVoice[]>();
/** Without a step of the shots for this long, all fall silent: the run stands still. */
export const flightSettings = { stallMs: 400 };
let lastStepAt = 0;

on("shotFired", (shot) => {
  const context = run.gameRunning && !runtimeProfile.isMobile ? audibleContext() : null;
  const output = getAudioOutput();
  if (!context || !output) return;
  const id = shot.weaponId.toLowerCase();
  if (!hasRoomFor(id, [...heardShots.values()])) return;
  const voice = spareVoices.get(id)?.pop() ?? new FlightSoundVoice(weaponBus(output).shots, id);
  heardShots.set(shot, voice.start(context.currentTime + 0.005, LEVEL));
});

/** Whether one more shot of a weapon is heard beside those that are. */
export function hasRoomFor(id: string, heard: readonly { id: string }[]): boolean {
  const most = FLIGHT_SOUNDS.get(id)?.most ?? 0;
  return heard.length < MOST && heard.filter((other) => other.id === id).length < most;
}

/** Sounds follow their shots, once in each step. */
export function updateShotSounds(): void {
  lastStepAt = earTime();
  if (heardShots.size === 0) return;
  const context = run.gameRunning ? audibleContext() : null;
  if (!context) {
    silenceShots();
    return;
  }
  for (const [shot, voice] of heardShots) {
    if (run.projectiles.includes(shot)) {
      follow(shot, voice, context.currentTime);
    } else {
      // A hit cuts the sound off, a miss lets it fade.
      endVoice(voice, context.currentTime, shot.hitTargets.size > 0 ? 0.04 : 0.15);
      heardShots.delete(shot);
    }
  }
}

function follow(shot: PlayerProjectileRecord, voice: FlightSoundVoice, now: number): void {
  const place = shot.mesh.position;
  const ship = stage.player.position;
  voice.set(now, place.distanceTo(ship) / FAR, (place.x - ship.x) / ASIDE);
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
  for (const voice of heardShots.values()) endVoice(voice, now, 0.12);
  heardShots.clear();
}

on("ready", () => {
  setInterval(() => {
    if (heardShots.size > 0 && earTime() - lastStepAt > flightSettings.stallMs) silenceShots();
  }, CHECK_MS);
});
