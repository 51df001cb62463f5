/** Looping noise buffers, generated once per colour and shared by all sounds. */

export type NoiseColour = "white" | "brown" | "crackle";

const SECONDS = 3;
/** Crossfade between the end and the start, so that the loop point is inaudible. */
const SEAM_SECONDS = 0.05;

/**
 * A random number for sounds. It must not come from the game's seeded `random()`: a muted run has to play out exactly
 * like an audible one.
 */
export function vary(low: number, high: number): number {
  return low + Math.random() * (high - low);
}

const buffers = new Map<string, AudioBuffer>();

/** A three-second noise loop. Start it at `noiseOffset()`, so that sounds differ. */
export function noise(context: BaseAudioContext, colour: NoiseColour): AudioBuffer {
  const key = `${colour} ${context.sampleRate}`;
  let buffer = buffers.get(key);
  if (!buffer) {
    buffer = new AudioBuffer({ length: context.sampleRate * SECONDS, sampleRate: context.sampleRate });
    GENERATORS[colour](buffer.getChannelData(0), context.sampleRate);
    buffers.set(key, buffer);
  }
  return buffer;
}

export function noiseOffset(): number {
  return vary(0, SECONDS);
}

const GENERATORS: Record<NoiseColour, (samples: Float32Array, sampleRate: number) => void> = {
  white(samples) {
    for (let i = 0; i < samples.length; i++) samples[i] = vary(-1, 1);
  },

  brown(samples, sampleRate) {
    const seam = Math.floor(sampleRate * SEAM_SECONDS);
    let level = 0;
    const next = () => {
      level = (level + 0.02 * vary(-1, 1)) / 1.02;
      return 3.5 * level;
    };
    for (let i = 0; i < samples.length; i++) samples[i] = next();
    for (let i = 0; i < seam; i++) samples[i] = (samples[i] as number) * (i / seam) + next() * (1 - i / seam);
  },

  /** Sparse crackling: 45 short grains of noise per second. */
  crackle(samples, sampleRate) {
    for (let grain = 0; grain < 45 * SECONDS; grain++) {
      const start = Math.floor(vary(0, samples.length));
      const length = Math.floor(sampleRate * vary(0.004, 0.014));
      const volume = vary(0.3, 1);
      for (let i = 0; i < length && start + i < samples.length; i++) {
        samples[start + i] = (samples[start + i] as number) + vary(-1, 1) * volume * Math.exp((-5 * i) / length);
      }
    }
  },
};
