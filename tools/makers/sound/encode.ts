/** Packs drawn sounds into small files. */
import { createMp3Encoder, createOggEncoder } from "wasm-media-encoders";
import { RATE } from "./synth.ts";

/** Silence before a recording: the encoder must see a sharp attack coming, or it smears it. Whoever plays it skips it. */
const LEAD = 576;

export async function toMp3(sound: Float32Array): Promise<Uint8Array> {
  const encoder = await createMp3Encoder();
  encoder.configure({ sampleRate: RATE, channels: 1, vbrQuality: 2 });
  const withLead = new Float32Array(LEAD + sound.length);
  withLead.set(sound, LEAD);
  return joined(encoder, withLead);
}

export async function toOgg(sound: Float32Array): Promise<Uint8Array> {
  const encoder = await createOggEncoder();
  // The number only tells streams apart; a fixed one keeps the file the same.
  encoder.configure({ sampleRate: RATE, channels: 1, vbrQuality: 3, oggSerialNo: 1 });
  return joined(encoder, sound);
}

/** The encoder reuses its memory, so that each part is copied at once. */
function joined(
  encoder: { encode(samples: readonly Float32Array[]): Uint8Array; finalize(): Uint8Array },
  sound: Float32Array,
): Uint8Array {
  return Buffer.concat([Buffer.from(encoder.encode([sound])), Buffer.from(encoder.finalize())]);
}
