/** Sounds that a fight repeats all the time: drawn once in the background, then only played, which is a tenth of the work. */

import { audibleContext } from "./context";
import { type Layer, play } from "./layers";
import { getAudioOutput } from "./sound-outputs";
import { mayPlay } from "./throttle";

/** By name; null as long as it waits to be drawn. */
const kept = new Map<string, AudioBuffer | null>();
/** Until a sound is drawn, each time costs as much as the first: equal ones keep further apart. */
const UNDRAWN_APART_MS = 100;

/** Drawing a sound costs a frame some ms, and a run's first moments bring many new ones: they take turns this far apart. */
const TURN_MS = 150;
let lastTurn = 0;

/** Plays a sound among the effects. The same name always stands for the same layers. */
export function playKept(name: string, sound: () => readonly Layer[]): void {
  const output = audibleContext() && getAudioOutput();
  if (!output) return;
  const buffer = kept.get(name);
  if (!buffer) {
    if (!mayPlay(`undrawn ${name}`, UNDRAWN_APART_MS)) return;
    const layers = sound();
    play(output, layers);
    if (buffer === null) return;
    kept.set(name, null);
    const now = performance.now();
    lastTurn = Math.max(now, lastTurn) + TURN_MS;
    setTimeout(() => keep(name, layers, output.context.sampleRate), lastTurn - now);
    return;
  }
  const source = new AudioBufferSourceNode(output.context, { buffer });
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
