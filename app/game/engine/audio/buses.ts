/** Audio routing: the music and effects buses feed the master bus, which reaches the speakers through a limiter. */

import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { stage } from "../../core/state/stage";
import { musicLevel, sfxLevel } from "./levels";

declare module "../../core/services" {
  interface Services {
    /** The limiter after the master bus; null while there is no audio context. */
    virizaMasterLimiter: () => DynamicsCompressorNode | null;
  }
}

/** Time constant of volume changes, in seconds. An instant change would click. */
const FADE = 0.025;

/** Brings the loudest moments closer to the quiet interface sounds. */
const LIMITER = { threshold: -12, knee: 8, ratio: 6, attack: 0.003, release: 0.22 };
/** Cancels the compressor's make-up gain. */
const TRIM = 0.62;

let limiter: DynamicsCompressorNode | null = null;

/** Creates the buses if they are missing and applies the player's volumes. */
export function ensureAudioRouting(): void {
  const context = stage.audioContext;
  if (!context) return;
  stage.masterGainNode ??= buildMaster(context);
  stage.musicGainNode ??= buildBus(stage.masterGainNode);
  stage.sfxGainNode ??= buildBus(stage.masterGainNode);
  applyMasterVolume();
}

function buildMaster(context: AudioContext): GainNode {
  const master = new GainNode(context);
  limiter = addLimiter(master, context.destination);
  return master;
}

/** Connects a bus to an output through a limiter. */
export function addLimiter(bus: AudioNode, output: AudioNode): DynamicsCompressorNode {
  const compressor = new DynamicsCompressorNode(bus.context, LIMITER);
  bus
    .connect(compressor)
    .connect(new GainNode(bus.context, { gain: TRIM }))
    .connect(output);
  return compressor;
}

function buildBus(master: GainNode): GainNode {
  const bus = new GainNode(master.context);
  bus.connect(master);
  return bus;
}

/** Applies the player's volumes and mute to the buses. */
export function applyMasterVolume(): void {
  fadeTo(stage.masterGainNode, progress.muted ? 0 : 1);
  fadeTo(stage.musicGainNode, musicLevel());
  fadeTo(stage.sfxGainNode, sfxLevel());
  emit("volumeChanged");
}

function fadeTo(bus: GainNode | null, level: number): void {
  if (!bus) return;
  const now = bus.context.currentTime;
  bus.gain.cancelScheduledValues(now);
  bus.gain.setTargetAtTime(level, now, FADE);
}

publish("virizaMasterLimiter", () => limiter);

exposeToConsole({ ensureAudioRouting, applyMasterVolume });
