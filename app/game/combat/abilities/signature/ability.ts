/** The data that every ability has. */
import type { Modifiers } from "../../../core/state/records";
import type { AbilityIcon } from "../ability-icons";

export interface Ability {
  id: string;
  name: string;
  color: number;
  description: string;
  /** From one use to the next, in ms, including the time in which it is active. */
  cooldown: number;
  /** Milliseconds for which the boost lasts. */
  duration: number;
  boost: Modifiers;
  activate?(): void;
}

export interface SignatureAbility extends Ability {
  icon: AbilityIcon;
  activate(): void;
}
