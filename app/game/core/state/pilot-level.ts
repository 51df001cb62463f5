/** The pilot's level for an amount of experience: level n needs 140 × (n − 1)². The online service uses this, too. */
export function pilotLevelFor(experience: number): number {
  return 1 + Math.floor(Math.sqrt(Math.max(0, Number(experience) || 0) / 140));
}
