/** Stand-ins for the scene, the effects and the drawing budget, until their rooms are built. */
import { Texture } from "three";
import { awaited } from "./operations";

const noTexture = new Texture();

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
    /** A file of the game as bytes. */
    fetchAsset(path: string, responseType: "arraybuffer"): Promise<ArrayBuffer>;
    /** A file of the game as text. */
    loadTextAsset(path: string): Promise<string>;
    /** Loads the rocks; it never rejects. */
    loadRockModels(): Promise<void>;
    /** Loads the kit models; it never rejects. */
    loadSpaceKitModels(): Promise<void>;
    /** Loads the platform; it never rejects. */
    loadCarrierPlatformModel(): Promise<void>;
    /** A picture as a texture, loaded once and never freed. */
    getCachedTexture(path: string, repeatX?: number, repeatY?: number): Texture;
    /** The bumps of a meteor's surface. */
    getVirizaSurfaceBumpTexture(): Texture | null;
  }
}

awaited("fetchAsset", () => Promise.reject(new Error("Nothing loads files yet.")));
awaited("loadTextAsset", () => Promise.reject(new Error("Nothing loads files yet.")));
awaited("loadRockModels", async () => {});
awaited("loadSpaceKitModels", async () => {});
awaited("loadCarrierPlatformModel", async () => {});
awaited("getCachedTexture", () => noTexture);
awaited("getVirizaSurfaceBumpTexture", () => null);
