/** Sounds that a fight repeats all the time: drawn once in the background, then only played, which is a tenth of the work. */
import { getAudioOutput } from "../core/sound-outputs";
import { audibleContext } from "./context";
import { type Layer, play } from "./layers";
import { vary } from "./noise";

/** By name; as long as it waits to be drawn, the time when it last began to sound. */
const kept = new Map<string, AudioBuffer | number>();
const APART_MS = 100;

/** Drawing a sound costs a frame some ms, and a run's first moments bring many new ones: they take turns this far apart. */
const TURN_MS = 150;
let lastTurn = 0;

/** Plays a sound among the effects. The same name always stands for the same layers. */
export function playKept(name: string, sound: () => readonly Layer[]): void {
  const output = audibleContext() && getAudioOutput();
  if (!output) return;
  const buffer = kept.get(name);
  if (!(buffer instanceof AudioBuffer)) {
    const now = performance.now();
    if (buffer !== undefined && now - buffer < APART_MS) return;
    const layers = sound();
    play(output, layers);
    kept.set(name, now);
    if (buffer !== undefined) return;
    lastTurn = Math.max(now, lastTurn) + TURN_MS;
    setTimeout(() => keep(name, layers, output.context.sampleRate), lastTurn - now);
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
