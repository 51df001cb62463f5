/**
 * Values for `renderOrder`, so that important things stay visible: effects are drawn first, then dangers, then target
 * markers. Always use these names, not numbers.
 */
export const DRAW_ORDER = {
  stars: -9,
  clouds: -5,
  planet: -4,
  /** Solid things that are translucent for a moment. */
  glass: -3,
  /** Darkens all that is solid and far away. */
  shade: -2,
  /** Things on the deck, below all markings. */
  deck: -1,
  /** Particles, trails and halos. */
  glow: 2,
  /** Fire, smoke and exhaust. */
  fire: 5,
  /** Light from abilities and the carrier's systems. */
  light: 6,
  burst: 7,
  /** Markings that announce boss attacks. */
  warning: 8,
  /** Enemy shots. */
  hostileShot: 9,
  muzzleFlash: 12,
  name: 20,
  lock: 30,
  damage: 999,
  /** Solid surfaces in the background. They are drawn last, so that covered pixels cost nothing. */
  ground: 1000,
  sky: 1001,
} as const;
