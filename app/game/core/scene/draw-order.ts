/**
 * What is drawn over what in the fight, whatever lies nearer to the eye: first what only shines, then what can hurt, then
 * what tells of a target. Use these names for a `renderOrder`, never a number in place.
 */
export const DRAW_ORDER = {
  /** What lies on the deck below all marks. */
  deck: -1,
  /** Particles, trails and halos. */
  glow: 2,
  /** Fire, smoke and exhaust. */
  fire: 5,
  /** The light of abilities and of the carrier's systems. */
  light: 6,
  burst: 7,
  /** Markings of a boss's attacks. */
  warning: 8,
  /** Shots at the pilot. */
  hostileShot: 9,
  name: 20,
  lock: 30,
  damage: 999,
} as const;
