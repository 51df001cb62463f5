/** Stand-ins for the scene, the effects and the drawing budget, until their rooms are built. */
import { type Object3D, Texture, type Vector3Like } from "three";
import { awaited } from "./operations";
import type { EnemyProjectileRecord, ParticleRecord } from "./records";
import type { WeaponRow } from "./tables";

const noTexture = new Texture();

// Quality

declare module "./operations" {
  interface Operations {
    /** The pixel ratio to draw at. */
    getRenderPixelRatio(): number;
    /** Builds the frame-rate panel. */
    installPerformanceHud(): void;
    /** Refreshes the frame-rate panel. */
    updatePerformanceHud(reason?: string): void;
    /** Counts one frame. */
    trackPerformance(now: number): void;
  }
}

awaited("getRenderPixelRatio", () => 1);
awaited("installPerformanceHud", () => {});
awaited("updatePerformanceHud", () => {});
awaited("trackPerformance", () => {});

// The world

declare module "./operations" {
  interface Operations {
    /** Adds the lights. */
    addLights(): void;
    /** Builds deck, stars, sky, backdrops and the carrier's shield. */
    addWorld(): void;
    /** Puts the loaded platform in place of the plain deck lines. */
    rebuildFlightDeckFromAssets(): void;
    /** Moves the deck's streaks and engine wake. */
    updateFlightDeckEffects(now: number): void;
    /** Pulses the shield over the deck. */
    updateCarrierShieldVisual(now: number): void;
    /** Moves and fades the light of the fight; every frame, also in pauses. */
    updateCombatLight(now: number): void;
    /** Dresses the sky for a sector. */
    applyPanoramaSky(index?: number): void;
    /** Turns the sky. */
    updatePanoramaSky(now: number): void;
    /** Builds a sector's backdrops. */
    addVisualBackdrops(index: number): void;
    /** Moves the backdrops. */
    updateVisualBackdrops(now: number): void;
    /** Builds a sector's scenery. */
    buildSectorSetPieces(index: number): void;
    /** Dresses the deck for a sector. */
    applyDeckSurfaceSkin(index?: number): void;
  }
}

awaited("addLights", () => {});
awaited("addWorld", () => {});
awaited("rebuildFlightDeckFromAssets", () => {});
awaited("updateFlightDeckEffects", () => {});
awaited("updateCarrierShieldVisual", () => {});
awaited("updateCombatLight", () => {});
awaited("applyPanoramaSky", () => {});
awaited("updatePanoramaSky", () => {});
awaited("addVisualBackdrops", () => {});
awaited("updateVisualBackdrops", () => {});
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

// Effects

declare module "./operations" {
  interface Operations {
    /** A burst of sparks and orbs. */
    emitParticles(position: Vector3Like, count: number, color: number, tiny?: boolean): void;
    /** A glow that rises and grows; `life` in steps. */
    emitGlowFlash(position: Vector3Like, color: number, scale?: number, life?: number): void;
    /** A flat ring that grows by `growth` per step. */
    emitEnergyRing(position: Vector3Like, color: number, radius?: number, growth?: number): void;
    /** An expanding shockwave on the deck. */
    emitShockwave(position: Vector3Like, color: number): void;
    /** The beam at the muzzle of rail and needle weapons. */
    emitRailFlash(position: Vector3Like, weapon: Pick<WeaponRow, "shape" | "color" | "accent">): void;
    /** One puff behind a missile. */
    spawnMissileSmoke(projectile: EnemyProjectileRecord): void;
    /** A glow and seven shards. */
    spawnPolishImpactBurst(position: Vector3Like, color?: number): void;
    /** The glow behind the flying ship. */
    spawnPolishShipTrail(now: number): void;
    /** The tracer to the locked target. */
    spawnPolishAimSpark(now: number): void;
    /** The small effects that are always there: trail, smoke, glints, tracer. */
    updateVisualPolishFX(now: number): void;
    /** One step of all effects, in every state of the run. */
    updateParticles(): void;
    /** A damage number that rises from what was hit. */
    spawnFloatingDamageText(position: Vector3Like, amount: number, critical?: boolean, color?: number): void;
    /** What was hit flashes; `life` in steps. */
    flashCombatTarget(mesh: Object3D, color?: number, life?: number): void;
    /** Gives a flashing target its own materials back. */
    releaseHitFlash(entry: ParticleRecord): void;
  }
}

awaited("emitParticles", () => {});
awaited("emitGlowFlash", () => {});
awaited("emitEnergyRing", () => {});
awaited("emitShockwave", () => {});
awaited("emitRailFlash", () => {});
awaited("spawnMissileSmoke", () => {});
awaited("spawnPolishImpactBurst", () => {});
awaited("spawnPolishShipTrail", () => {});
awaited("spawnPolishAimSpark", () => {});
awaited("updateVisualPolishFX", () => {});
awaited("updateParticles", () => {});
awaited("spawnFloatingDamageText", () => {});
awaited("flashCombatTarget", () => {});
awaited("releaseHitFlash", () => {});
