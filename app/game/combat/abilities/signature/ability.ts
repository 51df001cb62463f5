/** What every ship's signature ability tells of itself. */
import type { Modifiers } from "../../../core/state/records";
import type { AbilityIcon } from "../ability-icons";

export interface Ability {
  id: string;
  name: string;
  color: number;
  description: string;
  /** From one use to the next, in ms; the time in which it is active counts in. */
  cooldown: number;
  /** Milliseconds for which the boost holds. */
  duration: number;
  boost: Modifiers;
  activate?(): void;
}

export interface SignatureAbility extends Ability {
  icon: AbilityIcon;
  activate(): void;
}
