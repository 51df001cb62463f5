/** Sounds that a fight repeats all the time: drawn once in the background, then only played, which is a tenth of the work. */
import { getAudioOutput } from "../core/sound-outputs";
import { audibleContext } from "./context";
import { type Layer, play } from "./layers";
import { vary } from "./noise";

/** By name; null while it is being drawn. */
const kept = new Map<string, AudioBuffer | null>();

/** Plays a sound among the effects. The same name always stands for the same layers. */
export function playKept(name: string, sound: () => readonly Layer[]): void {
  const output = audibleContext() && getAudioOutput();
  if (!output) return;
  const buffer = kept.get(name);
  if (buffer === null) return; // its first sounding is a few moments old
  if (!buffer) {
    const layers = sound();
    play(output, layers);
    kept.set(name, null);
    // Not in the same frame: a run's first one has enough to do.
    setTimeout(() => keep(name, layers, output.context.sampleRate));
    return;
  }
  // A little faster or slower each time: two of the same at once would ring.
  const source = new AudioBufferSourceNode(output.context, { buffer, playbackRate: vary(0.985, 1.015) });
  source.connect(output);
  source.start();
  source.onended = () => source.disconnect();
}

function keep(name: string, layers: readonly Layer[], sampleRate: number): void {
  // Voices that had no time to end would keep their context in memory.
  const seconds = 0.05 + Math.max(...layers.map(({ delay = 0, duration }) => delay + duration));
  const context = new OfflineAudioContext(1, Math.ceil(seconds * sampleRate), sampleRate);
  play(context.destination, layers);
  context.startRendering().then(
    (buffer) => kept.set(name, buffer),
    () => kept.delete(name),
  );
}
