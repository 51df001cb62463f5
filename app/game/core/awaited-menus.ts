/** Stand-ins for shop, HUD, scoreboard and daily goals, until their rooms are built. */
import { html, type TemplateResult } from "lit-html";
import { awaited } from "./operations";
import type { HeroRow } from "./tables";

// Menus and shop

declare module "./operations" {
  interface Operations {
    /** Draws all menu panels anew. */
    renderMenus(): void;
    /** Shows or hides one menu panel; the others close. */
    togglePanel(panel: HTMLElement): void;
    /** A ship's picture for its card. */
    heroPreviewMarkup(hero: HeroRow): TemplateResult;
    /** Writes the quest tracker anew. */
    updateQuestTracker(): void;
  }
}

awaited("renderMenus", () => {});
awaited("togglePanel", () => {});
awaited("heroPreviewMarkup", () => html``);
awaited("updateQuestTracker", () => {});

// HUD and cursor

declare module "./operations" {
  interface Operations {
    /** Writes the HUD anew. */
    updateHud(): void;
    /** Refreshes the page's classes for reduced motion, colour-blind warnings and low quality. */
    updatePresentationClasses(): void;
    /** Adds the reticle once. */
    installCustomCursor(): void;
    /** Moves the reticle. */
    updateCustomCursorVisual(now: number): void;
    /** Takes the pointer's place on the page as the aim. */
    updateAimFromClientPoint(x: number, y: number): void;
  }
}

awaited("updateHud", () => {});
awaited("updatePresentationClasses", () => {});
awaited("installCustomCursor", () => {});
awaited("updateCustomCursorVisual", () => {});
awaited("updateAimFromClientPoint", () => {});

// Scoreboard and daily goals

declare module "./operations" {
  interface Operations {
    /** Fetches the scoreboard and draws it; it never rejects. */
    refreshScoreboard(): Promise<void>;
    /** Draws the scoreboard. */
    renderScoreboard(): void;
    /** Looks whether a daily or weekly goal is reached. */
    checkDailyChallenge(): void;
  }
}

awaited("refreshScoreboard", async () => {});
awaited("renderScoreboard", () => {});
awaited("checkDailyChallenge", () => {});
