/** Makes the guns' shot sounds. They differ in attack, pitch, timbre and tail, so that players can tell them apart. */
import type { WeaponId } from "../../../app/game/core/tables/weapons.data.ts";
import { seededRandom } from "../../../app/game/core/values/random.ts";
import type { WriteAsset } from "../make-assets.ts";
import { toMp3 } from "./sound/encode.ts";
import {
  addReverb,
  decay,
  envelope,
  filter,
  glide,
  noise,
  normalize,
  render,
  saturate,
  saw,
  sine,
  struckBody,
} from "./sound/synth.ts";

/** A clean bolt: a quick drop in pitch with a small thump. */
function pulse(): Float32Array {
  // Oscillators and filters keep their phase and memory between samples, so they are created
  // before the render callback; made inside it, they would restart at every sample.
  const bolt = sine();
  const colour = sine();
  const thump = sine();
  const hiss = noise(11);
  const air = filter();
  const dry = render(0.42, (t) => {
    const pitch = glide(t, 2100, 330, 0.13);
    // `colour` bends the phase of `bolt` by up to 1.6 radians. That bend dies out within 0.12 s
    // while the envelope lasts 0.26 s, so the bolt starts harsh and ends as a plain sine.
    const body = bolt(pitch, 1.6 * decay(t, 0.12) * colour(1.5 * pitch)) * envelope(t, 0.0015, 0.26);
    const low = thump(glide(t, 185, 72, 0.06)) * envelope(t, 0.002, 0.13);
    const snap = air(hiss(), 3600, 0.8).high * envelope(t, 0.0005, 0.022);
    return saturate(0.7 * body + 0.45 * low + 0.4 * snap, 1.4);
  });
  // Normalizing comes last because the reverb changes the loudness; the peak of 0.2 then holds for
  // the finished sound.
  return normalize(addReverb(dry, 0.16, 0.35, 2600), 0.2);
}

/** A burst of electric snaps: dry, high and very short. */
function spark(): Float32Array {
  const hiss = noise(23);
  const bright = filter();
  const sharp = filter();
  const ratchet = struckBody([
    [520, 0.8, 0.05],
    [1180, 0.7, 0.035],
    [2090, 0.4, 0.02],
  ]);
  // The levels fall by 0.18 from snap to snap: 1, 0.82, 0.64, 0.46.
  const snaps = [0, 0.009, 0.021, 0.037].map((at, i) => [at, 1 - 0.18 * i] as const);
  const dry = render(0.12, (t) => {
    // `envelope` is 0 for negative times, so a snap adds nothing before its start. By 0.009 s the
    // first snap has decayed to about 0.007, which keeps the second one distinct.
    const gate = snaps.reduce((sum, [at, level]) => sum + level * envelope(t - at, 0.0004, 0.012), 0);
    const raw = hiss() * gate;
    return saturate(1.4 * sharp(raw, 6400, 2.5).band + 1.8 * bright(raw, 2900, 1.6).band + 0.8 * ratchet(t), 3);
  });
  return normalize(dry, 0.25);
}

/** A rising whip, a crack, and a rail that keeps ringing. */
function rail(): Float32Array {
  const CRACK = 0.034;
  const whip = saw();
  const whipTone = filter();
  const hiss = noise(31);
  const crackTone = filter();
  const low = sine();
  // The tones at 2953 and 2961 Hz lie 8 Hz apart, so they beat about eight times a second while
  // both ring.
  const metal = struckBody([
    [587, 0.5, 0.8],
    [1174, 0.55, 1],
    [1867, 0.42, 0.85],
    [2953, 0.32, 0.7],
    [2961, 0.28, 0.65],
    [4417, 0.16, 0.45],
    [6154, 0.1, 0.3],
  ]);
  const dry = render(1.1, (t) => {
    const after = t - CRACK;
    const rise = Math.min(1, t / CRACK);
    // The whip's pitch climbs exponentially from 600 Hz to 4200 Hz, passing about 1590 Hz halfway.
    // Its volume grows with the square of `rise`, and both parts meet at 1 when the crack comes,
    // so there is no jump before the 0.03 s decay.
    const charge = whipTone(whip(600 * 7 ** rise), 4800).low * rise ** 2 * (after < 0 ? 1 : decay(after, 0.03));
    // Before the crack, `glide` stays at its starting value and `envelope` is 0, so the cutoff
    // waits at 9000 Hz in silence.
    const crack = crackTone(hiss(), glide(after, 9000, 900, 0.07)).low * envelope(after, 0.0005, 0.15);
    const body = low(glide(after, 210, 54, 0.07)) * envelope(after, 0.002, 0.24);
    // The metal is added after the clipping, which would otherwise mix its tones into new, rough
    // ones. It is struck 3 % sharp and settles to its true pitch within 0.2 s.
    return saturate(0.3 * charge + 1.5 * crack + 0.7 * body, 2.2) + 0.42 * metal(after, 1 + 0.03 * decay(after, 0.2));
  });
  return normalize(addReverb(dry, 0.22, 0.9, 4200), 0.34);
}

/** Three knocks, each a little lower. */
function tri(): Float32Array {
  const hiss = noise(43);
  // The reports overlap, so they can't share units: each has its own oscillators and filter. They
  // start at 0, 0.064 and 0.128 s.
  const reports = [1, 0.86, 0.72].map((bend, i) => ({
    at: 0.064 * i,
    bend,
    knock: struckBody([
      [262, 0.9, 0.13],
      [548, 0.6, 0.085],
      [911, 0.4, 0.06],
      [1630, 0.22, 0.035],
    ]),
    thud: sine(),
    air: filter(),
  }));
  const dry = render(0.48, (t) => {
    const breath = hiss();
    const sum = reports.reduce((all, { at, bend, knock, thud, air }) => {
      const after = t - at;
      // The envelope shapes the noise before the filter, so the filter can ring on briefly after
      // the burst.
      const crack = air(breath * envelope(after, 0.0005, 0.03), 1900 * bend, 1.1).band;
      const low = thud(glide(after, 150 * bend, 62, 0.04)) * envelope(after, 0.0015, 0.1);
      // `bend` lowers all tones of a knock together: the lowest one sounds at 262, about 225 and
      // about 189 Hz.
      return all + 0.55 * knock(after, bend) + 0.9 * crack + 0.5 * low;
    }, 0);
    return saturate(1.3 * sum, 2);
  });
  return normalize(addReverb(dry, 0.1, 0.3, 1800), 0.44);
}

/** A bubble of plasma: a soft attack, rising and wet. */
function plasma(): Float32Array {
  const bubble = sine();
  const skin = saw();
  const throat = filter();
  const hiss = noise(59);
  const steam = filter();
  // The seeded generator is read in a fixed order, start before pitch for each drop. Adding or
  // reordering draws changes all the later drops.
  const next = seededRandom(61);
  const drops = Array.from({ length: 7 }, () => ({
    at: 0.06 + 0.26 * next(),
    pitch: 420 + 700 * next(),
    tone: sine(),
  }));
  const dry = render(0.62, (t) => {
    // The pitch rises from 84 Hz towards 284 Hz and is at about 210 Hz after 0.07 s.
    const pitch = 84 + 200 * (1 - Math.exp(-t / 0.07));
    // The time inside the sine is squared, so the wobble speeds up: its rate is 15 + 44 t, from 15
    // Hz at the start to about 42 Hz at the end.
    const wobble = 1 + 0.35 * Math.sin(2 * Math.PI * (15 + 22 * t) * t);
    const press = envelope(t, 0.014, 0.36);
    const body = bubble(pitch) * press;
    // Half a sine moves the centre from 520 Hz up to 1620 Hz at 0.12 s and back by 0.24 s, where
    // `Math.min` holds it. The wobble then scales it by 0.65 to 1.35.
    const formant = (520 + 1100 * Math.sin(Math.min(1, t / 0.24) * Math.PI)) * wobble;
    const wet = throat(skin(pitch * 1.005), formant, 4).band * press;
    const gas = steam(hiss(), 1700 + 900 * wobble, 1.4).band * envelope(t, 0.04, 0.34);
    // A drop's pitch rises by seven times its base per second: 0.06 s after its start it is 1.42
    // times as high. `Math.max` keeps the pitch from falling below its base, or even turning
    // negative, before that.
    const dripping = drops.reduce(
      (all, drop) =>
        all + drop.tone(drop.pitch * (1 + 7 * Math.max(0, t - drop.at))) * envelope(t - drop.at, 0.004, 0.06),
      0,
    );
    return saturate(0.45 * body + 1.9 * wet + 0.4 * gas + 0.24 * dripping, 1.5);
  });
  return normalize(addReverb(dry, 0.14, 0.4, 1800), 0.25);
}

/** A thin beam: a constant pitch with an abrupt start and end. */
function laser(): Float32Array {
  const LENGTH = 0.14;
  const beam = sine();
  const shiver = sine();
  const hiss = noise(71);
  const burn = filter();
  const tick = filter();
  const dry = render(0.25, (t) => {
    // The beam sinks from nearly 1 to 1 − 2 × 0.14 = 0.72, exactly where the decay takes over. If
    // `LENGTH` changes, 0.72 must change too, or the level jumps and clicks.
    const level = Math.min(1, t / 0.003) * (t < LENGTH ? 1 - 2 * t : 0.72 * decay(t - LENGTH, 0.06));
    // Noise around a thin tone: the tone alone would sound like an alarm.
    const raw = hiss();
    // The high resonance narrows the noise to a band around 2140 Hz, an octave above the beam's
    // 1070 Hz.
    const air = burn(raw, 2140, 11).band;
    return (
      level * (2.6 * air + 0.3 * beam(1070, 1.2 * shiver(133.8))) + 0.7 * tick(raw, 4200, 1).band * decay(t, 0.013)
    );
  });
  return normalize(dry, 0.15);
}

/** An icy spray: a hiss, followed by tinkling glass. */
function frost(): Float32Array {
  const hiss = noise(83);
  const breath = filter();
  const thin = filter();
  const next = seededRandom(89);
  const GLASS = [2093, 2489, 3136, 3729, 4186, 4978];
  // The draws for a shard run in order: glass tone, detuning, start, length, level. A new draw in
  // between would alter this shard and all later ones.
  const shards = Array.from({ length: 11 }, (_, i) => {
    const pitch = (GLASS[Math.floor(next() * GLASS.length)] as number) * (0.995 + 0.01 * next());
    // The random part of 0.014 s is smaller than the 0.03 s step, so the shards start in order,
    // the last one between 0.312 and 0.326 s.
    const at = 0.012 + 0.03 * i + 0.014 * next();
    const seconds = 0.2 + 0.14 * next();
    const bell = struckBody([
      [pitch, 1, seconds],
      [2.76 * pitch, 0.2, 0.06],
    ]);
    return { at, level: 0.35 + 0.5 * next(), bell };
  });
  const dry = render(0.68, (t) => {
    // The first filter removes the low part of the noise for good; the second sweeps its band down
    // from 6400 Hz towards 2600 Hz.
    const raw = thin(hiss(), 1900).high;
    const spray = breath(raw, glide(t, 6400, 2600, 0.25), 0.9).band * envelope(t, 0.014, 0.32);
    const ice = shards.reduce((all, { at, level, bell }) => all + level * bell(t - at), 0);
    return 0.85 * spray + 0.24 * ice;
  });
  return normalize(addReverb(dry, 0.24, 0.6, 6000), 0.2);
}

/** Two warm, brassy chords, the second a fifth higher. */
function solar(): Float32Array {
  const hiss = noise(97);
  const ember = filter();
  const next = seededRandom(101);
  // The power of 1.5 crowds the sparks towards the beginning of their span from 0.1 to 0.5 s: a
  // draw of 0.25 gives 0.15 s instead of 0.2 s.
  const sparks = Array.from({ length: 26 }, () => ({ at: 0.1 + 0.4 * next() ** 1.5, level: 0.3 + 0.7 * next() }));
  const barrels = [
    { at: 0, root: 146.8, level: 0.8 },
    { at: 0.078, root: 220, level: 1 },
  ].map((barrel) => ({
    ...barrel,
    horns: [1, 1.004, 1.5, 2.003, 3.01].map((ratio) => ({ ratio, horn: saw() })),
    bell: filter(),
    thump: sine(),
  }));
  const dry = render(0.8, (t) => {
    const chords = barrels.reduce((all, { at, root, level, horns, bell, thump }) => {
      const after = t - at;
      // The cutoff opens from 320 to 2820 Hz in 18 ms and closes again as the envelope decays, so
      // the brass starts bright and grows dull.
      const opening = 320 + 2500 * envelope(after, 0.018, 0.3);
      const brass = bell(
        horns.reduce((sum, { ratio, horn }) => sum + horn(root * ratio), 0) / horns.length,
        opening,
        0.9,
      ).low;
      const low = thump(glide(after, 118, 52, 0.06)) * envelope(after, 0.003, 0.2);
      return all + level * (1.3 * brass * envelope(after, 0.007, 0.42) + 0.5 * low);
    }, 0);
    // `decay` starts at full level without an attack, so a spark is a sudden crackle. All sparks
    // share one noise source, and their sum sets its volume.
    const glow = sparks.reduce((all, { at, level }) => all + level * decay(t - at, 0.012), 0);
    return saturate(0.75 * chords, 1.3) + 0.22 * glow * ember(hiss(), 2400, 1.2).band;
  });
  return normalize(addReverb(dry, 0.16, 0.5, 2200), 0.3);
}

/** Air is sucked in, then a deep drop. No high frequencies. */
function voidShot(): Float32Array {
  const FALL = 0.045;
  const hiss = noise(107);
  const suck = filter();
  const low = sine();
  const ringA = sine();
  const ringB = sine();
  const dark = filter();
  const dry = render(1.2, (t) => {
    const after = t - FALL;
    const draught = suck(hiss(), 240 + 1100 * Math.min(1, t / FALL) ** 2, 1.6).band;
    // Both sides reach 1 at `FALL`, so the inhale passes into its decay without a click.
    const inhale = draught * (after < 0 ? (t / FALL) ** 2 : decay(after, 0.2));
    const drop = low(glide(after, 230, 43, 0.2)) * envelope(after, 0.004, 0.6);
    // Multiplying two falling tones gives a hollow one.
    const hollow = ringA(glide(after, 760, 236, 0.4)) * ringB(glide(after, 331, 87, 0.5)) * envelope(after, 0.01, 0.7);
    // The low-pass filter must follow the clipping, because clipping adds new high overtones.
    return dark(saturate(1.3 * inhale + 0.8 * drop + 1.3 * hollow, 1.8), 1500).low;
  });
  return normalize(addReverb(dry, 0.4, 1.1, 900), 0.18);
}

/** An exploding star: three cracks, a deep rumble, and a long shimmering chord. */
function nova(): Float32Array {
  const hiss = noise(113);
  const rumbling = filter();
  const cracks = [0, 0.042, 0.093].map((at) => ({ at, tone: filter() }));
  const floor = sine();
  const second = sine();
  const CHORD = [659.3, 987.8, 1318.5, 1480, 1975.5];
  const light = CHORD.map((pitch, i) => ({ pitch, a: sine(), b: sine(), late: 0.02 * i }));
  const dry = render(1.75, (t) => {
    const raw = hiss();
    // Later cracks are weaker: the factors are 1, 0.937 and about 0.86.
    const cracking = cracks.reduce(
      (all, { at, tone }) =>
        all + tone(raw * envelope(t - at, 0.0008, 0.3), glide(t - at, 7000, 640, 0.1)).low * (1 - 1.5 * at),
      0,
    );
    const rumble = rumbling(raw, glide(t, 1300, 160, 0.6)).low * envelope(t, 0.02, 1.3);
    const quake = floor(glide(t, 128, 38, 0.16)) * envelope(t, 0.003, 0.75);
    // The punch starts at 0.093 s, together with the third crack; the two times must be changed
    // together.
    const punch = second(glide(t - 0.093, 196, 62, 0.1)) * envelope(t - 0.093, 0.003, 0.3);
    // The two sines of a tone differ by 0.6 %, so they beat: about 4 times a second at 659.3 Hz
    // and 12 times at 1975.5 Hz. This gives the shimmer, along with the slow swing in volume.
    const shine = light.reduce(
      (all, { pitch, a, b, late }) =>
        all +
        (a(pitch) + b(pitch * 1.006)) *
          envelope(t - 0.1 - late, 0.05, 1.25) *
          (0.8 + 0.2 * Math.sin(44 * t + 9 * late)),
      0,
    );
    return saturate(1.5 * cracking + 1.8 * rumble + 0.75 * quake + 0.4 * punch, 2.2) + 0.085 * shine;
  });
  return normalize(addReverb(dry, 0.24, 1.3, 2400), 0.22);
}

/**
 * The `Record` type demands a maker for every weapon id, so a new weapon without a sound fails
 * type checking. `void` is a reserved word and can't name a function, hence `voidShot`.
 */
const GUNS: Readonly<Record<WeaponId, () => Float32Array>> = {
  pulse,
  spark,
  rail,
  tri,
  plasma,
  laser,
  frost,
  solar,
  void: voidShot,
  nova,
};

export default async function makeWeaponSounds(writeAsset: WriteAsset): Promise<void> {
  // The keys become file names. The guns are handled one at a time, and a failure stops the
  // remaining ones.
  for (const [id, gun] of Object.entries(GUNS)) {
    await writeAsset(`sounds/weapons/${id}.mp3`, await toMp3(gun()));
  }
}
