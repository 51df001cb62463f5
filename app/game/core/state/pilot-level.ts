/** What experience makes of a pilot. The service reads this file as well. */

/** The level that this much experience gives: level n needs 140 × (n − 1)². */
export function pilotLevelFor(experience: number): number {
  return 1 + Math.floor(Math.sqrt(Math.max(0, Number(experience) || 0) / 140));
}
