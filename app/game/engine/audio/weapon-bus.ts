/**
 * The bus for the player's weapons. Synthesized shots get soft clipping, compression and a slap-back echo; recordings
 * are only compressed. Both follow the weapon volume.
 */

import { on } from "../../core/moments";
import { publish, services } from "../../core/services";
import { comfort } from "../../core/state/settings";
import { clamp01 } from "../../core/values/math";
import { getAudioOutput } from "./sound-outputs";

declare module "../../core/services" {
  interface Services {
    /** The weapon volume, 0 to 1. Call `__virizaApplyWeaponVolume` after changing it by hand. */
    __virizaWeaponVolume: number;
    /** Applies the weapon volume to the bus. */
    __virizaApplyWeaponVolume: () => void;
  }
}

const SHOTS_LEVEL = 0.45;
const SHOTS_COMPRESSOR = { threshold: -16, knee: 10, ratio: 4, attack: 0.002, release: 0.12 };
const RECORDINGS_COMPRESSOR = { threshold: -14, knee: 8, ratio: 3.5, attack: 0.003, release: 0.15 };
/** Strength of the soft clipping. */
const DRIVE = 1.6;
/** Delay of the slap-back echo, in seconds. */
const SLAP_BACK = 0.072;

class WeaponBus {
  /** Inputs for synthesized shots and for recordings. */
  readonly shots: AudioNode;
  readonly recordings: AudioNode;
  readonly #shotsVolume: GainNode;
  readonly #recordingsVolume: GainNode;

  constructor(output: AudioNode) {
    const { context } = output;
    this.#shotsVolume = new GainNode(context);
    this.#shotsVolume.connect(output);
    this.shots = new WaveShaperNode(context, { curve: SOFT_CLIP, oversample: "2x" });
    const compressed = this.shots.connect(new DynamicsCompressorNode(context, SHOTS_COMPRESSOR));
    compressed.connect(this.#shotsVolume);

    const slapBack = new DelayNode(context, { maxDelayTime: 0.3, delayTime: SLAP_BACK });
    compressed.connect(new GainNode(context, { gain: 0.16 })).connect(slapBack);
    const damping = slapBack.connect(new BiquadFilterNode(context, { frequency: 1900 }));
    damping.connect(new GainNode(context, { gain: 0.28 })).connect(slapBack);
    damping.connect(this.#shotsVolume);

    this.#recordingsVolume = new GainNode(context);
    this.#recordingsVolume.connect(output);
    this.recordings = new DynamicsCompressorNode(context, RECORDINGS_COMPRESSOR);
    this.recordings.connect(this.#recordingsVolume);
    this.applyVolume();
  }

  applyVolume(): void {
    const volume = weaponVolume();
    this.#shotsVolume.gain.value = SHOTS_LEVEL * volume;
    this.#recordingsVolume.gain.value = volume;
  }
}

function weaponVolume(): number {
  const volume = Number(services.__virizaWeaponVolume ?? 1);
  return Number.isFinite(volume) ? clamp01(volume) : 1;
}

/** An odd length, so that the middle sample is exactly 0 and silence stays silent. */
const SOFT_CLIP = Float32Array.from({ length: 1025 }, (_, i) => Math.tanh(DRIVE * (i / 512 - 1)) / Math.tanh(DRIVE));

const buses = new WeakMap<AudioNode, WeaponBus>();

/** The weapon bus for an output, created on first use. */
export function weaponBus(output: AudioNode): WeaponBus {
  let bus = buses.get(output);
  if (!bus) {
    bus = new WeaponBus(output);
    buses.set(output, bus);
  }
  return bus;
}

on("settingsChanged", () => {
  const percent = Number(comfort.weaponVol) || 0;
  publish("__virizaWeaponVolume", Math.min(100, Math.max(0, percent)) / 100);
  applyWeaponVolume();
});

function applyWeaponVolume(): void {
  const output = getAudioOutput();
  if (output) weaponBus(output).applyVolume();
}

publish("__virizaApplyWeaponVolume", applyWeaponVolume);
