/** How much the effects may cost: 2 full, 1 fewer, 0 minimal. */

const automatic: 0 | 1 | 2 = 2;

export function effectsLevel(): 0 | 1 | 2 {
  return automatic;
}
