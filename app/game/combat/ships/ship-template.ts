/** Ship templates: each design is baked into geometry on first use, then shared by all ships of that type. */
import { Box3, type BufferGeometry, Vector3 } from "three";
import { services } from "../../core/services";
import type { HeroId, RaiderHull } from "../../core/tables";
import { getOrCreate } from "../../core/values/maps";
import { bakeSpec, NOZZLE_CORE, NOZZLE_RING } from "./bake";
import type { ShipDesign, Surface, SurfaceKind } from "./design";
import { MOUNTS, SHIPS } from "./designs";
import { RAIDERS } from "./designs/raiders.data";
import { loadHullFile } from "./hull-file";

/** The parts of a ship that players can repaint. */
export type PaintRole = "frame" | "wings" | "trail";
/** How enemy ships colour a part (hostile-ship.ts). */
export type LiveryPart = "hull" | "wings" | "orange" | "dark" | "glass" | "cyan";

export interface TemplatePart {
  geometry: BufferGeometry;
  color: number;
  metal: number;
  rough: number;
  kind: SurfaceKind;
  /** Empty for parts that can't be repainted. */
  colorRole: PaintRole | "";
  hostileName: LiveryPart;
}

/** A hull's shared geometry and its dimensions in model units; +z is forward. */
export interface ShipTemplate {
  heroId: string;
  name: string;
  size: readonly [number, number, number];
  engineColor: number;
  engines: { position: Vector3; radius: number }[];
  /** Where the turret is mounted. */
  mount: readonly [number, number, number];
  /** Keyed by material name. */
  parts: ReadonlyMap<string, TemplatePart>;
}

/** The roles of a design's first two painted materials. */
const PAINT_ROLES = ["frame", "wings"] as const;

const templates = new Map<string, ShipTemplate>();
const failed = new Set<string>();

/** A ship's template, or null if there is no such design. The first call bakes it, which can throw. */
export function shipTemplate(heroId: string): ShipTemplate | null {
  const design: ShipDesign | undefined = SHIPS[heroId as HeroId] ?? RAIDERS[heroId as RaiderHull];
  return design ? getOrCreate(templates, heroId, () => bakeTemplate(heroId, design)) : null;
}

/**
 * Like `shipTemplate`, but doesn't throw. If baking fails, it logs the error once and loads the ship's model file
 * instead; until that has arrived it returns null.
 */
export function tryShipTemplate(heroId: string): ShipTemplate | null {
  if (failed.has(heroId)) return templates.get(heroId) ?? null;
  try {
    return shipTemplate(heroId);
  } catch (error) {
    failed.add(heroId);
    console.warn("Ship model failed:", heroId, error);
    loadFromFile(heroId);
    return null;
  }
}

async function loadFromFile(heroId: string): Promise<void> {
  try {
    templates.set(heroId, await loadHullFile(heroId));
    services.virizaHdShips?.upgradePlayer();
  } catch (error) {
    console.warn("HD ship could not load:", heroId, error);
  }
}

/** Ids of the ships whose template is ready. */
export function bakedHulls(): string[] {
  return [...templates.keys()];
}

/** Bakes one more hull in advance. Returns false when none is left. */
export function bakeNextHull(): boolean {
  const next = [...Object.keys(SHIPS), ...Object.keys(RAIDERS)].find((id) => !templates.has(id) && !failed.has(id));
  if (next) tryShipTemplate(next);
  return next !== undefined;
}

export function bakeTemplate(heroId: string, design: ShipDesign): ShipTemplate {
  const baked = bakeSpec(design);
  const engineColor = baked.engines[0]?.color || 0x49f5ff;
  const surfaces: Record<string, Surface> = {
    ...design.materials,
    ...baked.lights,
    [NOZZLE_RING]: [0x30353f, 0.9, 0.25, "plain"],
    [NOZZLE_CORE]: [engineColor, 0, 0.4, "neon"],
  };
  const painted = Object.keys(design.materials).filter((key) => design.materials[key]?.[3] === "hull");

  const bounds = new Box3();
  const parts = new Map<string, TemplatePart>();
  for (const [key, geometry] of baked.geos) {
    const [color, metal, rough, kind] = surfaces[key] ?? [0x888888, 0.3, 0.4, "hull"];
    geometry.computeBoundingBox();
    bounds.union(geometry.boundingBox as Box3);
    const paintIndex = painted.indexOf(key);
    parts.set(key, {
      geometry,
      color,
      metal,
      rough,
      kind,
      colorRole: key === NOZZLE_CORE ? "trail" : (PAINT_ROLES[paintIndex] ?? ""),
      hostileName: liveryOf(kind, paintIndex),
    });
  }
  return {
    heroId,
    name: design.name,
    size: bounds.getSize(new Vector3()).toArray(),
    parts,
    engineColor,
    engines: baked.engines.map(({ position, radius }) => ({ position: new Vector3(...position), radius })),
    mount: MOUNTS[heroId as HeroId] ?? [0, 0.25, -0.3],
  };
}

function liveryOf(kind: SurfaceKind, paintIndex: number): LiveryPart {
  if (kind === "neon") return "cyan";
  if (kind === "glass") return "glass";
  if (kind !== "hull") return "dark";
  return (["hull", "wings"] as const)[paintIndex] ?? "orange";
}
