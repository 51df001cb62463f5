/** The recorded shots of the ten guns, made to be told apart with closed eyes: by attack, pitch, colour and tail. */
import type { WriteAsset } from "../assets.ts";
import { toMp3 } from "./sound/encode.ts";
import {
  chance,
  draw,
  drive,
  fall,
  filter,
  finish,
  glide,
  inHall,
  noise,
  saw,
  sine,
  strike,
  struck,
} from "./sound/synth.ts";

/** A clean bolt: a quick fall in pitch with a small thump under it. */
function pulse(): Float32Array {
  // Voices and filters are made once, outside the callback: they are called without the time, so
  // anything they carry from one call to the next must live in them. Made inside, they would start
  // afresh at each call.
  const bolt = sine();
  const colour = sine();
  const thump = sine();
  const hiss = noise(11);
  const air = filter();
  const dry = draw(0.42, (t) => {
    const pitch = glide(t, 1750, 240, 0.085);
    // `colour` follows 1.5 times the same gliding pitch, so the ratio between the two voices holds
    // through the whole fall, while the share of `colour` shrinks with its own `fall`.
    const body = bolt(pitch, 1.6 * fall(t, 0.12) * colour(1.5 * pitch)) * strike(t, 0.0015, 0.2);
    const low = thump(glide(t, 165, 58, 0.06)) * strike(t, 0.002, 0.17);
    const snap = air(hiss(), 3600, 0.8).high * strike(t, 0.0005, 0.022);
    return drive(0.55 * body + 0.55 * low + 0.4 * snap, 1.4);
  });
  return inHall(dry, 0.16, 0.35, 2600);
}

/** A spin of electric snaps: dry, high and over at once. */
function spark(): Float32Array {
  const hiss = noise(23);
  const bright = filter();
  const sharp = filter();
  const ratchet = struck([
    [640, 0.5, 0.03],
    [1490, 0.35, 0.02],
  ]);
  // The levels step down as 1, 0.82, 0.64 and 0.46.
  const snaps = [0, 0.009, 0.021, 0.037].map((at, i) => [at, 1 - 0.18 * i] as const);
  return draw(0.11, (t) => {
    // All snaps open one gate over a single noise value, so both filters below hear the same raw
    // sound. `fall` gets a negative time until a snap is due.
    const gate = snaps.reduce((sum, [at, level]) => sum + level * fall(t - at, 0.011), 0);
    const raw = hiss() * gate;
    return drive(0.9 * sharp(raw, 6900, 3).band + 0.6 * bright(raw, 3300, 2).band + 0.4 * ratchet(t), 1.6);
  });
}

/** A lance: a whip that rises, a crack, and a rail that rings on. */
function rail(): Float32Array {
  const CRACK = 0.04;
  const whip = saw();
  const whipTone = filter();
  const hiss = noise(31);
  const crackTone = filter();
  const low = sine();
  // The partials at 2953 and 2961 lie 8 apart on purpose of the sum: together they beat instead of
  // sounding as one steady tone.
  const metal = struck([
    [1174, 0.5, 1.1],
    [1867, 0.42, 0.9],
    [2953, 0.34, 0.75],
    [2961, 0.3, 0.7],
    [4417, 0.2, 0.5],
    [6154, 0.12, 0.35],
  ]);
  const dry = draw(1.15, (t) => {
    const after = t - CRACK;
    const rise = Math.min(1, t / CRACK);
    // The pitch climbs from 700 to 4900 within `CRACK`, passing about 1852 halfway, where the
    // level is a quarter. Afterwards `rise` stays at 1 and only the fall fades the whip.
    const charge = whipTone(whip(700 * 7 ** rise), 5200).low * rise ** 2 * (after < 0 ? 1 : fall(after, 0.03));
    const crack = crackTone(hiss(), glide(after, 9000, 1400, 0.05)).low * strike(after, 0.0005, 0.085);
    const body = low(glide(after, 128, 38, 0.1)) * strike(after, 0.002, 0.36);
    // The ringing metal is added after `drive`, so the loud crack and body are not driven together
    // with it.
    return drive(0.22 * charge + 1.1 * crack + 0.75 * body, 1.7) + 0.26 * metal(after, 1 + 0.02 * fall(after, 0.2));
  });
  return inHall(dry, 0.2, 0.9, 4200);
}

/** Three knocks, each a step lower. */
function tri(): Float32Array {
  const hiss = noise(43);
  // The knocks start at 0, 0.064 and 0.128. Each has its own voices and filter, because one still
  // sounds when the next begins.
  const reports = [1, 0.86, 0.72].map((bend, i) => ({
    at: 0.064 * i,
    bend,
    knock: struck([
      [262, 0.9, 0.13],
      [548, 0.6, 0.085],
      [911, 0.4, 0.06],
      [1630, 0.22, 0.035],
    ]),
    thud: sine(),
    air: filter(),
  }));
  const dry = draw(0.48, (t) => {
    // Taken once per call, so that the three knocks shape the same noise; inside the loop it would
    // be drawn three times.
    const breath = hiss();
    const sum = reports.reduce((all, { at, bend, knock, thud, air }) => {
      const after = t - at;
      const crack = air(breath * strike(after, 0.0005, 0.03), 1900 * bend, 1.1).band;
      const low = thud(glide(after, 150 * bend, 62, 0.04)) * strike(after, 0.0015, 0.1);
      return all + 0.55 * knock(after, bend) + 0.9 * crack + 0.5 * low;
    }, 0);
    return drive(0.7 * sum, 1.5);
  });
  return inHall(dry, 0.1, 0.3, 1800);
}

/** A bubble of plasma that is pressed out: soft at first, rising and wet. */
function plasma(): Float32Array {
  const bubble = sine();
  const skin = saw();
  const throat = filter();
  const hiss = noise(59);
  const steam = filter();
  const next = chance(61);
  // `next` is called for `at` and then `pitch`, drop by drop, so reordering these fields changes
  // the drops.
  const drops = Array.from({ length: 7 }, () => ({
    at: 0.06 + 0.26 * next(),
    pitch: 420 + 700 * next(),
    tone: sine(),
  }));
  const dry = draw(0.62, (t) => {
    // The pitch starts at 78 and nears 268; after 0.07 it is at about 198.
    const pitch = 78 + 190 * (1 - Math.exp(-t / 0.07));
    // The time stands in the rate as well, so the wobble quickens from 15 to about 42 turns a
    // second at the end, swinging between 0.65 and 1.35.
    const wobble = 1 + 0.35 * Math.sin(2 * Math.PI * (15 + 22 * t) * t);
    const press = strike(t, 0.016, 0.36);
    const body = bubble(pitch) * press;
    // Before the wobble, the throat opens from 420 to 1320 at 0.11 and is back at 420 from 0.22
    // on, since the inner `Math.min` stops the sine at half a turn.
    const wet = throat(skin(pitch * 1.005), (420 + 900 * Math.sin(Math.min(1, t / 0.22) * Math.PI)) * wobble, 3.4).band;
    const gas = steam(hiss(), 1500 + 900 * wobble, 1.4).band * strike(t, 0.04, 0.3);
    // `Math.max` holds a drop at its own pitch until it is due; without it the factor could turn
    // negative early on. Once started, the pitch is 1.35 times as high after 0.05.
    const dripping = drops.reduce(
      (all, drop) =>
        all + drop.tone(drop.pitch * (1 + 7 * Math.max(0, t - drop.at))) * strike(t - drop.at, 0.004, 0.05),
      0,
    );
    return drive(0.75 * body + 0.85 * wet * press + 0.2 * gas + 0.1 * dripping, 1.3);
  });
  return inHall(dry, 0.14, 0.4, 1500);
}

/** A needle of light: one pitch that never moves, cut off as it began. */
function laser(): Float32Array {
  const LENGTH = 0.15;
  const beam = saw();
  const second = saw();
  const lens = filter();
  const edge = sine();
  const hiss = noise(71);
  const tick = filter();
  return draw(0.24, (t) => {
    // 0.775 is what `1 - 1.5 * t` reaches at `LENGTH`, so the fade takes over at the level where
    // the beam stops. Change `LENGTH` or the slope, and this number must change too.
    const level = Math.min(1, t / 0.003) * (t < LENGTH ? 1 - 1.5 * t : 0.775 * fall(t - LENGTH, 0.05));
    // The second saw is 1.3 percent higher, about 595 against 587, which makes the beam shimmer
    // while its pitch stands still.
    const hum = lens(beam(587.3) + second(587.3 * 1.013), 2350, 2.2).band;
    return 0.8 * level * hum + 0.1 * level * edge(4698) + 0.3 * tick(hiss(), 5200).high * fall(t, 0.012);
  });
}

/** Breath full of ice: no body, a hiss, and glass that tinkles after it. */
function frost(): Float32Array {
  const hiss = noise(83);
  const breath = filter();
  const thin = filter();
  const next = chance(89);
  const GLASS = [2093, 2489, 3136, 3729, 4186, 4978, 6272];
  // The calls of `next` run in a fixed order for each shard, so adding or moving one alters all
  // that follow. The random part of `at` is below the step of 0.03, so shards keep their order;
  // the last starts near 0.32.
  const shards = Array.from({ length: 11 }, (_, i) => {
    const pitch = (GLASS[Math.floor(next() * GLASS.length)] as number) * (0.995 + 0.01 * next());
    const at = 0.012 + 0.03 * i + 0.014 * next();
    const level = 0.35 + 0.5 * next();
    return {
      at,
      level,
      bell: struck([
        [pitch, 1, 0.17 + 0.12 * next()],
        [2.76 * pitch, 0.25, 0.06],
      ]),
    };
  });
  const dry = draw(0.68, (t) => {
    const raw = thin(hiss(), 2600).high;
    const spray = breath(raw, glide(t, 8600, 3400, 0.25), 0.9).band * strike(t, 0.014, 0.34);
    const ice = shards.reduce((all, { at, level, bell }) => all + level * bell(t - at), 0);
    return 0.95 * spray + 0.15 * ice;
  });
  return inHall(dry, 0.24, 0.6, 7000);
}

/** Two golden barrels: a warm chord, and the same a fifth up. */
function solar(): Float32Array {
  const hiss = noise(97);
  const ember = filter();
  const next = chance(101);
  // The power of 1.5 crowds the sparks towards the start: a draw of 0.5 gives about 0.24 instead
  // of 0.3.
  const sparks = Array.from({ length: 26 }, () => ({ at: 0.1 + 0.4 * next() ** 1.5, level: 0.3 + 0.7 * next() }));
  const barrels = [
    { at: 0, root: 146.8, level: 0.8 },
    { at: 0.078, root: 220, level: 1 },
  ].map((barrel) => ({
    ...barrel,
    horns: [1, 1.004, 1.5, 2.003, 2.52].map((ratio) => ({ ratio, horn: saw() })),
    bell: filter(),
    thump: sine(),
  }));
  const dry = draw(0.8, (t) => {
    const chords = barrels.reduce((all, { at, root, level, horns, bell, thump }) => {
      const after = t - at;
      const opening = 320 + 2500 * strike(after, 0.018, 0.3);
      // Dividing by the number of horns keeps the chord's level independent of how many there are.
      const brass = bell(
        horns.reduce((sum, { ratio, horn }) => sum + horn(root * ratio), 0) / horns.length,
        opening,
        0.9,
      ).low;
      const low = thump(glide(after, 118, 52, 0.06)) * strike(after, 0.003, 0.2);
      return all + level * (1.3 * brass * strike(after, 0.007, 0.42) + 0.5 * low);
    }, 0);
    // The sparks only add up to a level for one filtered noise, which joins after `drive`.
    const glow = sparks.reduce((all, { at, level }) => all + level * fall(t - at, 0.012), 0);
    return drive(0.75 * chords, 1.3) + 0.22 * glow * ember(hiss(), 2400, 1.2).band;
  });
  return inHall(dry, 0.16, 0.5, 2200);
}

/** A hole: the air is drawn in, then everything falls. Nothing in it is bright. */
function voidShot(): Float32Array {
  const FALL = 0.055;
  const hiss = noise(107);
  const suck = filter();
  const low = sine();
  const ringA = sine();
  const ringB = sine();
  const dark = filter();
  const dry = draw(1.2, (t) => {
    const after = t - FALL;
    const draught = suck(hiss(), 180 + 900 * Math.min(1, t / FALL) ** 2, 1.6).band;
    // The draught swells with the cube of the time, so halfway to `FALL` it has an eighth of its
    // strength; then it fades while the drop begins.
    const inhale = draught * (after < 0 ? (t / FALL) ** 3 : fall(after, 0.16));
    const drop = low(glide(after, 172, 31, 0.22)) * strike(after, 0.004, 0.85);
    // Multiplying two sines yields the sum and the difference of their pitches: 311 and 219 would
    // give 530 and 92, a hollow sound without either of the two.
    const hollow = ringA(glide(after, 311, 92, 0.3)) * ringB(glide(after, 219, 41, 0.45)) * strike(after, 0.012, 0.62);
    // The filter comes after `drive`, so that it also dulls the overtones which `drive` brings in.
    return dark(drive(0.9 * inhale + 1.1 * drop + 0.8 * hollow, 1.6), 1150).low;
  });
  return inHall(dry, 0.34, 1.1, 700);
}

/** A star breaks: three cracks, a floor that shakes, and a chord of light that hangs over it. */
function nova(): Float32Array {
  const hiss = noise(113);
  const rumbling = filter();
  const cracks = [0, 0.042, 0.093].map((at) => ({ at, tone: filter() }));
  const floor = sine();
  const second = sine();
  const CHORD = [659.3, 987.8, 1318.5, 1479.98, 1975.5];
  // Each note is a pair of voices 0.6 percent apart, entering 0.02 after the one before.
  const light = CHORD.map((pitch, i) => ({ pitch, a: sine(), b: sine(), late: 0.02 * i }));
  const dry = draw(1.75, (t) => {
    const raw = hiss();
    // Later cracks are weaker, by factors of 1, 0.937 and about 0.86. Each keeps its own filter
    // because their tails overlap.
    const cracking = cracks.reduce(
      (all, { at, tone }) =>
        all + tone(raw * strike(t - at, 0.0008, 0.2), glide(t - at, 7000, 520, 0.09)).low * (1 - 1.5 * at),
      0,
    );
    const rumble = rumbling(raw, glide(t, 900, 85, 0.5)).low * strike(t, 0.02, 1.35);
    const quake = floor(glide(t, 104, 29, 0.2)) * strike(t, 0.003, 1);
    // 0.093 is the time of the third crack in `cracks`; the two must move together.
    const punch = second(glide(t - 0.093, 148, 46, 0.1)) * strike(t - 0.093, 0.003, 0.3);
    // The last factor sways between 0.6 and 1, about seven times a second, and `late` shifts it a
    // little from note to note.
    const shine = light.reduce(
      (all, { pitch, a, b, late }) =>
        all +
        (a(pitch) + b(pitch * 1.006)) * strike(t - 0.1 - late, 0.05, 1.25) * (0.8 + 0.2 * Math.sin(44 * t + 9 * late)),
      0,
    );
    return drive(0.95 * cracking + 1.9 * rumble + 0.95 * quake + 0.5 * punch, 1.9) + 0.05 * shine;
  });
  return inHall(dry, 0.24, 1.3, 2400);
}

/**
 * The keys become the file names. `void` is a reserved word, so its function has another name.
 */
export const GUNS: Readonly<Record<string, () => Float32Array>> = {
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
  // One gun is drawn, finished, encoded and written before the next, so a failure stops the rest.
  for (const [id, gun] of Object.entries(GUNS)) {
    await writeAsset(`sounds/weapons/${id}.mp3`, await toMp3(finish(gun())));
  }
}
