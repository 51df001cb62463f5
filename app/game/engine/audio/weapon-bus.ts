/** Where the pilot's guns sound: drawn shots are bent softly and thrown back by the hull, recordings go straight; both at the weapon volume. */

import { on } from "../../core/moments";
import { publish, services } from "../../core/services";
import { comfort } from "../../core/state/settings";
import { clamp01 } from "../../core/values/rounding";
import { getAudioOutput } from "./sound-outputs";

declare module "../../core/services" {
  interface Services {
    /** The pilot's weapon volume, 0 to 1. Whoever changes it by hand calls `__virizaApplyWeaponVolume`. */
    __virizaWeaponVolume: number;
    /** Brings the guns to the pilot's weapon volume. */
    __virizaApplyWeaponVolume: () => void;
  }
}

const SHOTS_LEVEL = 0.45;
const SHOTS_COMPRESSOR = { threshold: -16, knee: 10, ratio: 4, attack: 0.002, release: 0.12 };
const RECORDINGS_COMPRESSOR = { threshold: -14, knee: 8, ratio: 3.5, attack: 0.003, release: 0.15 };
const BEND = 1.6;
/** The way to the hull and back, in seconds. */
const SLAP_BACK = 0.072;

class WeaponBus {
  /** Inputs for drawn shots and for recordings. */
  readonly shots: AudioNode;
  readonly recordings: AudioNode;
  readonly #shotsVolume: GainNode;
  readonly #recordingsVolume: GainNode;

  constructor(output: AudioNode) {
    const { context } = output;
    this.#shotsVolume = new GainNode(context);
    this.#shotsVolume.connect(output);
    this.shots = new WaveShaperNode(context, { curve: SOFT_CLIP, oversample: "2x" });
    const squeezed = this.shots.connect(new DynamicsCompressorNode(context, SHOTS_COMPRESSOR));
    squeezed.connect(this.#shotsVolume);

    const slapBack = new DelayNode(context, { maxDelayTime: 0.3, delayTime: SLAP_BACK });
    squeezed.connect(new GainNode(context, { gain: 0.16 })).connect(slapBack);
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

/** Its middle is exactly 0: silence must stay silence. */
const SOFT_CLIP = Float32Array.from({ length: 1025 }, (_, i) => Math.tanh(BEND * (i / 512 - 1)) / Math.tanh(BEND));

const buses = new WeakMap<AudioNode, WeaponBus>();

/** The guns' bus into an output, built at their first shot. */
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
