/** The soundtrack's score: which notes start on each step, by the sector's key and the intensity of the fight. */

export interface Mood {
  /** MIDI note of the key's root; 69 is A at 440 Hz. */
  root: number;
  /** Beats per minute; a beat has four steps, a bar sixteen. */
  bpm: number;
  /** The chords of four bars, as scale degrees. */
  progression: readonly [number, number, number, number];
}

const mood = (root: number, bpm: number, ...progression: Mood["progression"]): Mood => ({ root, bpm, progression });

/** One per sector, repeating every eight sectors: A, D, E, G, F, F sharp, C and G sharp minor. */
const MOODS: readonly Mood[] = [
  mood(45, 100, 0, 5, 2, 6),
  mood(50, 96, 0, 3, 5, 4),
  mood(52, 104, 0, 6, 5, 6),
  mood(43, 98, 0, 5, 3, 4),
  mood(41, 102, 0, 2, 6, 5),
  mood(42, 106, 0, 5, 6, 4),
  mood(48, 94, 0, 3, 6, 5),
  mood(44, 108, 0, 6, 3, 4),
];

export function moodOf(sector: number): Mood {
  return MOODS[sector % MOODS.length] as Mood;
}

/** Only a boss fight goes above this intensity. The music then gets faster and harder. */
const BOSS_INTENSITY = 0.95;

/** Seconds from one step to the next. */
export function stepLength({ bpm }: Mood, intensity: number): number {
  return 60 / (bpm * (intensity > BOSS_INTENSITY ? 1.08 : 1)) / 4;
}

interface Fight {
  isRunning: boolean;
  isBossAlive: boolean;
  enemies: number;
  meteors: number;
}

/** The intensity of the fight, from 0 to 1. */
export function intensityOf({ isRunning, isBossAlive, enemies, meteors }: Fight): number {
  if (!isRunning) return 0.18;
  if (isBossAlive) return 1;
  return Math.min(0.85, 0.55 + 0.03 * (enemies + 0.3 * meteors));
}

export type Part =
  "pad" | "subPad" | "bass" | "bassSub" | "hat" | "openHat" | "arpeggio" | "kick" | "snare" | "snareBody" | "stab";

/** A MIDI note; 0 for drums. */
export interface Note {
  part: Part;
  note: number;
}

const MINOR = [0, 2, 3, 5, 7, 8, 10];

function degreeNote(root: number, degree: number): number {
  return root + (MINOR[degree % 7] as number) + 12 * Math.floor(degree / 7);
}

const BASS_STEPS = [0, 3, 6, 8, 11, 14];
const KICK_STEPS = [0, 7, 8, 10];
const BOSS_KICK_STEPS = [0, 4, 8, 12];
/** Chord tones of the arpeggio; 3 is the root an octave up. */
const ARPEGGIO = [0, 1, 2, 3, 2, 1, 0, 2];

/** The notes that start on a step. Steps are counted from the first bar, sixteen to a bar. */
export function notesAt(step: number, { root, progression }: Mood, intensity: number): Note[] {
  const bar = Math.floor(step / 16);
  const s = step % 16;
  const isBoss = intensity > BOSS_INTENSITY;
  const degree = progression[bar % 4] as number;
  const [low, middle, high] = [0, 2, 4].map((third) => degreeNote(root + 12, degree + third)) as [
    number,
    number,
    number,
  ];
  const notes: Note[] = [];
  const add = (part: Part, note = 0) => notes.push({ part, note });

  if (s === 0) {
    for (const note of [low, middle + 12, high + 12]) add("pad", note);
    add("subPad", low - 12);
  }
  if (intensity >= 0.3 && BASS_STEPS.includes(s)) {
    const note = low - 12 + (s === 14 ? 7 : 0);
    add("bass", note);
    add("bassSub", note - 12);
  }
  if (intensity >= 0.35 && s % 2 === 0) add(s % 4 === 2 ? "openHat" : "hat");
  if (intensity >= 0.5) {
    if (isBoss || s % 2 === 0) {
      const tones = [low, middle, high, low + 12];
      add("arpeggio", 12 + (tones[ARPEGGIO[(s + 3 * bar) % 8] as number] as number));
    }
    if ((isBoss ? BOSS_KICK_STEPS : KICK_STEPS).includes(s)) add("kick");
  }
  if (intensity >= 0.75 && (s === 4 || s === 12)) {
    add("snare");
    add("snareBody");
  }
  if (isBoss && s === 0 && bar % 2 === 0) add("stab", low - 12);
  return notes;
}

/** The first step of the next bar, or this step if it starts one. */
export function nextBar(step: number): number {
  return Math.ceil(step / 16) * 16;
}
