/** Stand-ins for the ship's abilities and its models, until their rooms are built. */
import type { Vector3Like } from "three";
import { awaited } from "./operations";
import type { DamageSource, Modifiers } from "./records";

// Abilities

declare module "./operations" {
  interface Operations {
    /** One step of the ship's ability and its emergency shield. */
    updateAbilityCooldowns(now: number): void;
    /** One step of the ship's passives and auto-cast. */
    updateShipPassiveAbilities(now: number): void;
    /** Fires the ship's ability; false when it is not ready. */
    activateVirizaShipAbility(now?: number): boolean;
    /** Starts an auto-cast boost in place of the last one. */
    activateShipBoost(name: string, duration: number, boost: Modifiers, color: number, now?: number): void;
    /** Says what an auto-cast did. */
    setShipAbilityNotice(text: string, color: number, now?: number): void;
    /** What a kill gives the ship. */
    applyShipKillPassive(position: Vector3Like, targetWasBoss?: boolean): void;
    /** Whether the ship wards off a hit, and how. */
    tryDefensiveAbility(source: DamageSource | null, message: string): "shield" | "evade" | "";
  }
}

awaited("updateAbilityCooldowns", () => {});
awaited("updateShipPassiveAbilities", () => {});
awaited("activateVirizaShipAbility", () => false);
awaited("activateShipBoost", () => {});
awaited("setShipAbilityNotice", () => {});
awaited("applyShipKillPassive", () => {});
awaited("tryDefensiveAbility", () => "");
