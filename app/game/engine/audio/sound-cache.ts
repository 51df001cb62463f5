/**
 * Renders frequently repeated sounds into buffers in the background. Playing a buffer takes a tenth of the work of
 * synthesizing the sound again.
 */

import { audibleContext } from "./context";
import { getAudioOutput } from "./sound-outputs";
import { playLayers, type SoundLayer } from "./synth";
import { claimSound } from "./throttle";

/** Buffers by name; null while one is waiting to be rendered. */
const cache = new Map<string, AudioBuffer | null>();
/** Minimum gap between equal sounds that are still synthesized live, because those are expensive. */
const UNCACHED_GAP_MS = 100;

/** Rendering takes a few ms of a frame, and a run starts with many new sounds. They are rendered this far apart. */
const RENDER_GAP_MS = 150;
let lastRenderAt = 0;

/** Plays a sound on the effects bus. The same name must always stand for the same layers. */
export function playCached(name: string, sound: () => readonly SoundLayer[]): void {
  const output = audibleContext() && getAudioOutput();
  if (!output) return;
  const buffer = cache.get(name);
  if (!buffer) {
    if (!claimSound(`uncached ${name}`, UNCACHED_GAP_MS)) return;
    const layers = sound();
    playLayers(output, layers);
    if (buffer === null) return;
    cache.set(name, null);
    const now = performance.now();
    lastRenderAt = Math.max(now, lastRenderAt) + RENDER_GAP_MS;
    setTimeout(() => render(name, layers, output.context.sampleRate), lastRenderAt - now);
    return;
  }
  const source = new AudioBufferSourceNode(output.context, { buffer });
  source.connect(output);
  source.start();
  source.onended = () => source.disconnect();
}

function render(name: string, layers: readonly SoundLayer[], sampleRate: number): void {
  // A little extra time lets every voice end; a voice that is still playing keeps its context in memory.
  const seconds = 0.05 + Math.max(...layers.map(({ delay = 0, duration }) => delay + duration));
  const context = new OfflineAudioContext(1, Math.ceil(seconds * sampleRate), sampleRate);
  playLayers(context.destination, layers);
  context.startRendering().then(
    (buffer) => cache.set(name, buffer),
    () => cache.delete(name),
  );
}
