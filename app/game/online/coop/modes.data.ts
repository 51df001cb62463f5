/** How a squad may fly. */
export const MODES = [
  { id: "coop", label: "Co-op", text: "Defend the carrier together through the sectors." },
  { id: "survival", label: "Survival", text: "Endless waves, no checkpoint pauses, pressure keeps rising." },
  { id: "race", label: "Score race", text: "3 minutes on the same meteors: most kills wins." },
] as const;

export type SquadMode = (typeof MODES)[number]["id"];

/** A mode's name; one that only other versions of the game know is plain co-op. */
export function modeLabel(id: string): string {
  return (MODES.find((mode) => mode.id === id) ?? MODES[0]).label;
}
