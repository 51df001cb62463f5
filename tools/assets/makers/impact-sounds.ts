/** Makes the impact sounds of the deck mines: struck metal, breaking plates and a deep blast. */
import { seededRandom } from "../../../app/game/core/values/random.ts";
import type { WriteAsset } from "../make-assets.ts";
import { toOgg } from "./sound/encode.ts";
import {
  addReverb,
  decay,
  envelope,
  filter,
  glide,
  type Mode,
  noise,
  normalize,
  render,
  saturate,
  sine,
  struckBody,
} from "./sound/synth.ts";

/** A hull plate is struck: a short crack, ringing metal and a low thud. */
function plate(modes: readonly Mode[], low: number, seed: number): Float32Array {
  // These generators are made once per sound, outside the render callback. The sine only gets a
  // pitch and the noise gets nothing, so both must carry their state from one sample to the next.
  const metal = struckBody(modes);
  const body = sine();
  const hiss = noise(seed);
  const crackTone = filter();
  const dry = render(0.85, (t) => {
    const crack = crackTone(hiss(), glide(t, 6000, 900, 0.03)).low * envelope(t, 0.0006, 0.07);
    // The thud glides from 2.1 times `low` to `low`: a `low` of 62 gives 130.2 and 62.
    const thud = body(glide(t, 2.1 * low, low, 0.05)) * envelope(t, 0.002, 0.4);
    // The weights set the balance of the layers and also how hard the mix drives `saturate`, so
    // scaling them all changes the tone. The final level is left to `normalize` at the end.
    return saturate(1.2 * crack + 0.6 * thud + 0.5 * metal(t, 1 + 0.015 * decay(t, 0.1)), 1.8);
  });
  return addReverb(dry, 0.2, 0.6, 1800);
}

/** Plates break: a blast, followed by grinding debris. */
function crunch(): Float32Array {
  const hiss = noise(131);
  const grind = filter();
  const body = sine();
  const next = seededRandom(137);
  // The power of 1.7 crowds the pieces towards the start: a random 0.5 lands at about 0.15 seconds
  // instead of 0.25. Each piece draws its time first and then its level, so swapping the two
  // changes the sound.
  const pieces = Array.from({ length: 34 }, () => ({ at: 0.5 * next() ** 1.7, level: 0.35 + 0.65 * next() }));
  const dry = render(0.9, (t) => {
    // `t - at` is negative until a piece's moment comes, so this relies on `envelope` being silent
    // before zero.
    const debris = pieces.reduce((all, { at, level }) => all + level * envelope(t - at, 0.001, 0.035), 0);
    const rubble = grind(hiss() * (0.6 * debris + envelope(t, 0.001, 0.2)), glide(t, 3200, 480, 0.25), 0.9).low;
    const thud = body(glide(t, 148, 43, 0.09)) * envelope(t, 0.002, 0.5);
    return saturate(1.7 * rubble + 0.6 * thud, 2.4);
  });
  return addReverb(dry, 0.18, 0.6, 1300);
}

/** A deep blast: a short crack and a long rumble. */
function heavyBlast(): Float32Array {
  const hiss = noise(149);
  const crackTone = filter();
  const rumbling = filter();
  const body = sine();
  const dry = render(1.3, (t) => {
    // The noise is read once per sample and shared by both filters. A second call would advance
    // the generator and change both layers.
    const raw = hiss();
    const crack = crackTone(raw, glide(t, 8000, 700, 0.04)).low * envelope(t, 0.0008, 0.12);
    const rumble = rumbling(raw, glide(t, 1500, 170, 0.4)).low * envelope(t, 0.012, 1.05);
    const quake = body(glide(t, 140, 40, 0.14)) * envelope(t, 0.002, 0.8);
    return saturate(1.3 * crack + 1.7 * rumble + 0.65 * quake, 2.1);
  });
  return addReverb(dry, 0.26, 1, 1100);
}

const HULL_PLATE: Mode[] = [
  [187, 0.9, 0.5],
  [312, 0.7, 0.55],
  [497, 0.6, 0.42],
  [742, 0.45, 0.36],
  [1021, 0.32, 0.3],
  [1433, 0.2, 0.22],
  [2117, 0.14, 0.15],
];

const GIRDER: Mode[] = [
  [118, 1, 0.7],
  [204, 0.8, 0.75],
  [341, 0.6, 0.6],
  [529, 0.5, 0.5],
  [815, 0.34, 0.38],
  [1187, 0.2, 0.28],
];

export default async function makeImpactSounds(writeAsset: WriteAsset): Promise<void> {
  // The two plates use different seeds, so their cracks aren't the same noise.
  const sounds: Record<string, Float32Array> = {
    "sfx/scifi/Audio/impactMetal_000.ogg": plate(HULL_PLATE, 62, 127),
    "sfx/scifi/Audio/impactMetal_002.ogg": plate(GIRDER, 46, 139),
    "sfx/scifi/Audio/explosionCrunch_002.ogg": crunch(),
    "online-sfx/explosion-heavy-3.ogg": heavyBlast(),
  };
  for (const [path, sound] of Object.entries(sounds)) await writeAsset(path, await toOgg(normalize(sound)));
}
