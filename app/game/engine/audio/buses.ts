/** The way of all sound: the buses for music and effects, the master bus, and the limiter before the speakers. */

import { exposeToConsole } from "../../core/console-names";
import { emit } from "../../core/moments";
import { publish } from "../../core/services";
import { progress } from "../../core/state/progress";
import { stage } from "../../core/state/stage";
import { musicLevel, sfxLevel } from "./levels";

declare module "../../core/services" {
  interface Services {
    /** The limiter behind the master bus; null without sound. */
    virizaMasterLimiter: () => DynamicsCompressorNode | null;
  }
}

/** Seconds that a level takes for most of its way; it never jumps, so it never clicks. */
const GLIDE = 0.025;

/** Narrows the gap between the loudest moments and the quiet interface. */
const LIMITER = { threshold: -12, knee: 8, ratio: 6, attack: 0.003, release: 0.22 };
/** Takes back the level that the limiter adds. */
const TRIM = 0.62;

let limiter: DynamicsCompressorNode | null = null;

/** Builds the buses when they are missing, and brings them to the pilot's levels. */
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
  limiter = limit(master, context.destination);
  return master;
}

/** Puts the limiter between a bus and where it goes. */
export function limit(bus: AudioNode, output: AudioNode): DynamicsCompressorNode {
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

/** Moves the buses to the pilot's levels. */
export function applyMasterVolume(): void {
  glide(stage.masterGainNode, progress.muted ? 0 : 1);
  glide(stage.musicGainNode, musicLevel());
  glide(stage.sfxGainNode, sfxLevel());
  emit("volumeChanged");
}

function glide(bus: GainNode | null, level: number): void {
  if (!bus) return;
  const now = bus.context.currentTime;
  bus.gain.cancelScheduledValues(now);
  bus.gain.setTargetAtTime(level, now, GLIDE);
}

publish("virizaMasterLimiter", () => limiter);

exposeToConsole({ ensureAudioRouting, applyMasterVolume });
