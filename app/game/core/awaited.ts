/**
 * Operations that the game already calls and that are still to be built. Each
 * has the least body that lets the game run; the real `define` takes its place,
 * and its row leaves.
 */
import type { Vector3Like } from "three";
import { awaited } from "./operations";
import type { DamageSource, Modifiers } from "./records";

declare module "./operations" {
  interface Operations {
    /** One step of all coins on the deck. */
    updateCoins(): void;

    /** Fetches the scoreboard and draws it; it never rejects. */
    refreshScoreboard(): Promise<void>;
    /** Draws the scoreboard. */
    renderScoreboard(): void;
    /** Looks whether a daily or weekly goal is reached. */
    checkDailyChallenge(): void;

    /** Whether the coach has a card up: then only danger and the boss speak over it. */
    isCoachSpeaking(): boolean;

    /** Asks the desktop window to close. */
    quitGame(): void;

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

awaited("updateCoins", () => {});
awaited("refreshScoreboard", async () => {});
awaited("renderScoreboard", () => {});
awaited("checkDailyChallenge", () => {});
awaited("isCoachSpeaking", () => false);
awaited("quitGame", () => {});
awaited("updateAbilityCooldowns", () => {});
awaited("updateShipPassiveAbilities", () => {});
awaited("activateVirizaShipAbility", () => false);
awaited("activateShipBoost", () => {});
awaited("setShipAbilityNotice", () => {});
awaited("applyShipKillPassive", () => {});
awaited("tryDefensiveAbility", () => "");
