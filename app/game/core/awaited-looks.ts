/** Stand-ins for the scene, the effects and the drawing budget, until their rooms are built. */
import { awaited } from "./operations";

// The world

declare module "./operations" {
  interface Operations {
    /** Puts the loaded platform in place of the plain deck lines. */
    rebuildFlightDeckFromAssets(): void;
    /** Moves the deck's streaks and engine wake. */
    updateFlightDeckEffects(now: number): void;
    /** Builds a sector's scenery. */
    buildSectorSetPieces(index: number): void;
    /** Dresses the deck for a sector. */
    applyDeckSurfaceSkin(index?: number): void;
  }
}

awaited("rebuildFlightDeckFromAssets", () => {});
awaited("updateFlightDeckEffects", () => {});
awaited("buildSectorSetPieces", () => {});
awaited("applyDeckSurfaceSkin", () => {});

// Models and pictures

declare module "./operations" {
  interface Operations {
    /** Loads the rocks; it never rejects. */
    loadRockModels(): Promise<void>;
    /** Loads the kit models; it never rejects. */
    loadSpaceKitModels(): Promise<void>;
    /** Loads the platform; it never rejects. */
    loadCarrierPlatformModel(): Promise<void>;
  }
}

awaited("loadRockModels", async () => {});
awaited("loadSpaceKitModels", async () => {});
awaited("loadCarrierPlatformModel", async () => {});
