/** Noise recipes for the player's projectiles in flight, by weapon. */
import type { WeaponId } from "../../core/tables";
import type { NoiseColour } from "./noise";

/**
 * FlightSoundVoice turns each layer into a looped noise, a filter and a gain. The cutoff holds at
 * the ship and falls to 55 % at distance 1 and beyond: 2200 Hz becomes 1210 Hz.
 */
interface FlightLayer {
  noise: NoiseColour;
  filter: BiquadFilterType;
  /** Hz. */
  cutoff: number;
  /**
   * For a bandpass, higher is narrower: the 25 of rail at 3200 Hz leaves a band of about 128 Hz,
   * which sounds close to a whistle.
   */
  q: number;
  volume: number;
}

const layer = (
  noise: NoiseColour,
  filter: BiquadFilterType,
  cutoff: number,
  q: number,
  volume: number,
): FlightLayer => ({
  noise,
  filter,
  cutoff,
  q,
  volume,
});

export interface FlightSound {
  layers: readonly FlightLayer[];
  /** How many of this weapon's projectiles can be heard at once. */
  maxVoices: number;
}

const sound = (maxVoices: number, ...layers: FlightLayer[]): FlightSound => ({ layers, maxVoices });

/**
 * The Record type demands a recipe for each weapon id. FlightSoundVoice falls back to the one for
 * pulse when it gets an unknown id, so that entry must stay.
 */
const SOUNDS: Readonly<Record<WeaponId, FlightSound>> = {
  pulse: sound(3, layer("white", "bandpass", 2200, 0.9, 0.06), layer("crackle", "bandpass", 3800, 1.5, 0.08)),
  spark: sound(3, layer("white", "bandpass", 4800, 3.5, 0.05)),
  rail: sound(2, layer("white", "highpass", 5000, 0.7, 0.07), layer("white", "bandpass", 3200, 25, 0.07)),
  tri: sound(3, layer("white", "bandpass", 1700, 0.8, 0.055)),
  plasma: sound(3, layer("brown", "lowpass", 1100, 0.7, 0.1), layer("crackle", "bandpass", 1500, 1.5, 0.09)),
  laser: sound(3, layer("white", "highpass", 6500, 0.7, 0.04), layer("crackle", "bandpass", 6000, 2, 0.06)),
  frost: sound(3, layer("white", "bandpass", 6000, 0.5, 0.065)),
  solar: sound(3, layer("white", "bandpass", 1000, 0.6, 0.07), layer("crackle", "bandpass", 2600, 1.5, 0.1)),
  void: sound(2, layer("brown", "lowpass", 450, 0.7, 0.16), layer("white", "bandpass", 800, 1.2, 0.045)),
  nova: sound(
    3,
    layer("brown", "lowpass", 1400, 0.7, 0.15),
    layer("white", "bandpass", 1200, 0.6, 0.05),
    layer("crackle", "bandpass", 1800, 1.5, 0.07),
  ),
};

/** By weapon id. */
export const FLIGHT_SOUNDS: ReadonlyMap<string, FlightSound> = new Map(Object.entries(SOUNDS));
