/** Console service for weapon sounds: plays single shots and renders all weapons offline for comparison. */
import { publish } from "../../core/services";
import { WEAPON_IDS, WEAPONS } from "../../core/tables";
import { FlightSoundVoice } from "./flight-sound";
import { FLIGHT_SOUNDS } from "./flight-sounds.data";
import { vary } from "./noise";
import { audibleShots, flightSettings } from "./shots-in-flight";
import { playLayers, type SoundLayer } from "./synth";
import { weaponBus } from "./weapon-bus";
import { loadRecordings, recordings } from "./weapon-recordings";
import { playShot, playWeaponFireSound } from "./weapon-shots";
import { weaponSound } from "./weapon-shots.data";

declare module "../../core/services" {
  interface Services {
    VirizaWeaponAudio: {
      version: string;
      fireWeapon(weapon: { id?: string }): void;
      /** Plays one shot; `synth` forces the synthesized version. */
      play(
        id: string,
        context: BaseAudioContext,
        output: AudioNode,
        at: number,
        options?: { volume?: number; synth?: boolean },
      ): void;
      /**
       * Resolves even if some files fail; those weapons are then missing from `samples`. The first
       * call decides the context, since later calls get the same promise.
       */
      loadSamples(context: BaseAudioContext): Promise<void>;
      /** The recordings loaded so far, by weapon. */
      samples: Readonly<Record<string, AudioBuffer>>;
      ids: readonly string[];
      /** Renders shots of each weapon in turn; `spacing` is in seconds. */
      renderDemo(ids?: readonly string[], spacing?: number, repeats?: number): Promise<AudioBuffer>;
      /** Renders shots with flight and hit sounds; `segment` is the time for each weapon in seconds. */
      renderTrails(ids?: readonly string[], segment?: number): Promise<AudioBuffer>;
      startTrail(
        context: BaseAudioContext,
        output: AudioNode,
        id: string,
        at: number,
        level?: number,
      ): FlightSoundVoice;
      trails: typeof audibleShots;
      trailCfg: typeof flightSettings;
    };
  }
}

const SAMPLE_RATE = 44100;
/** Weapons with a longer interval between shots fire once in a preview, faster ones several times. */
const SLOW_GUN_MS = 600;

/**
 * An unknown id counts as fast, and so does an interval of exactly 600 ms.
 */
const isSlow = (id: string) => WEAPONS.some((gun) => gun.id === id && gun.fireRate > SLOW_GUN_MS);

function offline(seconds: number): OfflineAudioContext {
  return new OfflineAudioContext(2, Math.ceil(SAMPLE_RATE * seconds), SAMPLE_RATE);
}

function renderDemo(ids: readonly string[] = WEAPON_IDS, spacing = 0.9, repeats = 1): Promise<AudioBuffer> {
  // The extra 0.6 s leaves room for the last shot to fade. Two weapons at the default spacing give
  // 2 * 0.9 + 0.6 = 2.4 s.
  const context = offline(ids.length * spacing * repeats + 0.6);
  // Repeats the whole list rather than each weapon, so two weapons with two repeats play as a, b,
  // a, b in turns 0 to 3.
  Array.from({ length: repeats }, () => ids)
    .flat()
    .forEach((id, turn) => {
      const shots = isSlow(id) ? 1 : 3;
      // 40 ms more than the weapon's minimum gap. For the pulse cannon that is (70 + 40) / 1000 =
      // 0.11 s, so its shots start 0, 0.11 and 0.22 s into the turn.
      const gap = (weaponSound(id).gapMs + 40) / 1000;
      for (let i = 0; i < shots; i++) playShot(id, context.destination, 0.1 + turn * spacing + i * gap);
    });
  return context.startRendering();
}

/**
 * Start times within a segment. Flights last at least 0.35 s, so the first four overlap; the fifth
 * starts after they have all landed, at 0.48 + 0.6 = 1.08 s at the latest.
 */
const QUICK_SHOTS = [0, 0.16, 0.32, 0.48, 1.1];
const SLOW_SHOTS = [0, 0.9];

/**
 * With the default segment, weapons don't run into each other: a slow gun's last hit sound ends by
 * 0.1 + 0.9 + 0.9 + 0.32 = 2.22 s. A much shorter segment makes them overlap.
 */
function renderTrails(ids: readonly string[] = [...FLIGHT_SOUNDS.keys()], segment = 2.4): Promise<AudioBuffer> {
  const context = offline(ids.length * segment + 0.6);
  // Flight and hit sounds enter the bus where synthesized shots do, so they get the same clipping,
  // compression and echo.
  const { shots } = weaponBus(context.destination);
  ids.forEach((id, turn) => {
    const isSlowGun = isSlow(id);
    for (const start of isSlowGun ? SLOW_SHOTS : QUICK_SHOTS) {
      const at = 0.1 + turn * segment + start;
      const flight = isSlowGun ? vary(0.6, 0.9) : vary(0.35, 0.6);
      const side = vary(-0.3, 0.3);
      playShot(id, context.destination, at, { synth: true });
      const voice = new FlightSoundVoice(shots, id).start(at + 0.01);
      // Eleven points spread evenly over the flight, with progress from 0 to 1. Dividing by 12
      // keeps the sound slightly off centre at the end: a side of 0.3 shrinks to 0.05.
      for (let j = 0; j <= 10; j++) voice.set(at + (flight * j) / 10, j / 10, side * (1 - j / 12));
      voice.stop(at + flight);
      playLayers(shots, HIT, at + flight);
    }
  });
  return context.startRendering();
}

const HIT: readonly SoundLayer[] = [
  { source: "white", filter: { type: "highpass", from: 3000, q: 0.8 }, volume: 0.12, duration: 0.05 },
  { source: "brown", filter: { type: "lowpass", from: 1200, to: 140, q: 0.8 }, volume: 0.2, duration: 0.32 },
  { source: "sine", pitch: { from: 140, to: 34 }, volume: 0.18, duration: 0.3 },
];

publish("VirizaWeaponAudio", {
  version: "1.3.1",
  fireWeapon: playWeaponFireSound,
  // The context argument is ignored, because the output node already belongs to one.
  play: (id, _context, output, at, options) => playShot(id, output, at, options),
  loadSamples: loadRecordings,
  samples: recordings,
  ids: WEAPON_IDS,
  renderDemo,
  renderTrails,
  startTrail: (_context, output, id, at, level) => new FlightSoundVoice(output, id).start(at, level),
  trails: audibleShots,
  trailCfg: flightSettings,
});
