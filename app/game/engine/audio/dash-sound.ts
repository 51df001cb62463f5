/** The whoosh of a dash, with a thump under it. */

import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { publish } from "../../core/services";
import { audibleContext } from "./context";
import { noise, noiseOffset } from "./noise";
import { getAudioOutput } from "./sound-outputs";
import { playLayers } from "./synth";
import { claimSound } from "./throttle";

declare module "../../core/services" {
  interface Services {
    /** When the pilot last dashed, even if the sound was muted. */
    __virizaBarrelRollAt: number;
  }
}

/** Plays the dash sound and records the time of the dash. */
export function playDashSound(): void {
  publish("__virizaBarrelRollAt", clock.now());
  const context = audibleContext();
  const output = getAudioOutput();
  if (!context || !output || !claimSound("dash", 90)) return;
  whoosh(context, output);
  playLayers(output, [
    { source: "sine", pitch: { from: 110, to: 38 }, glide: 0.22, volume: 0.14, duration: 0.26, silence: 0.0001 },
    {
      source: "triangle",
      pitch: { from: 320, to: 980 },
      glide: 0.18,
      volume: 0.03,
      attack: 0.03,
      duration: 0.22,
      silence: 0.0001,
    },
  ]);
}

/** Band-passed noise that sweeps up and back down. */
function whoosh(context: AudioContext, output: AudioNode): void {
  const now = context.currentTime;
  const air = new AudioBufferSourceNode(context, { buffer: noise(context, "white"), loop: true });
  const filter = new BiquadFilterNode(context, { type: "bandpass", Q: 1.1 });
  filter.frequency.setValueAtTime(500, now);
  filter.frequency.exponentialRampToValueAtTime(3200, now + 0.12);
  filter.frequency.exponentialRampToValueAtTime(700, now + 0.38);
  const volume = new GainNode(context, { gain: 0 });
  volume.gain.setValueAtTime(0.0001, now);
  volume.gain.linearRampToValueAtTime(0.16, now + 0.06);
  volume.gain.exponentialRampToValueAtTime(0.0001, now + 0.42);
  air.connect(filter).connect(volume).connect(output);
  air.start(now, noiseOffset());
  air.stop(now + 0.45);
  air.onended = () => volume.disconnect();
}

exposeToConsole({ playDashSound });
