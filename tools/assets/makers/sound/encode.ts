/** Encodes generated sounds as MP3 or OGG. */
import { createMp3Encoder, createOggEncoder } from "wasm-media-encoders";
import { RATE } from "./synth.ts";

/** Samples of silence before an MP3: without it, the encoder would smear a sharp attack. The game skips it. */
const LEAD_IN = 576;

export async function toMp3(sound: Float32Array): Promise<Uint8Array> {
  const encoder = await createMp3Encoder();
  encoder.configure({ sampleRate: RATE, channels: 1, vbrQuality: 2 });
  const withLeadIn = new Float32Array(LEAD_IN + sound.length);
  withLeadIn.set(sound, LEAD_IN);
  return encode(encoder, withLeadIn);
}

export async function toOgg(sound: Float32Array): Promise<Uint8Array> {
  const encoder = await createOggEncoder();
  // A fixed stream number, so that the file is always identical.
  encoder.configure({ sampleRate: RATE, channels: 1, vbrQuality: 3, oggSerialNo: 1 });
  return encode(encoder, sound);
}

/** Copies each part immediately, because the encoder reuses its memory. */
function encode(
  encoder: { encode(samples: readonly Float32Array[]): Uint8Array; finalize(): Uint8Array },
  sound: Float32Array,
): Uint8Array {
  return Buffer.concat([Buffer.from(encoder.encode([sound])), Buffer.from(encoder.finalize())]);
}
