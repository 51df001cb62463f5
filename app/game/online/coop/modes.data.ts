import type { SquadMode } from "../../core/online-messages";

/** The squad modes, in the order of the lobby's buttons. */
export const MODES: Readonly<Record<SquadMode, { label: string; text: string }>> = {
  coop: { label: "Co-op", text: "Defend the carrier together through the sectors." },
  survival: { label: "Survival", text: "Endless waves, no checkpoint pauses, pressure keeps rising." },
  race: { label: "Score race", text: "3 minutes on the same meteors: most kills wins." },
};

/** A newer version of the service may send a mode that isn't in the table. */
export function modeLabel(mode: SquadMode): string {
  return (MODES[mode] ?? MODES.coop).label;
}
