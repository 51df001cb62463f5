/** Hulls ready to draw: each design is baked on its first use and then shared by all ships that wear it. */
import { Box3, type BufferGeometry, Vector3 } from "three";
import { services } from "../../core/services";
import { bakeSpec, NOZZLE_CORE, NOZZLE_RING } from "./bake";
import type { ShipDesign, Surface, SurfaceKind } from "./design";
import { MOUNTS, SHIPS } from "./designs";
import { RAIDERS } from "./designs/raiders.data";
import { loadHullFile } from "./hull-file";

/** What the pilot repaints together. */
export type PaintRole = "frame" | "wings" | "trail";
/** What a part becomes in an enemy's livery. */
export type LiveryPart = "hull" | "wings" | "orange" | "dark" | "glass" | "cyan";

export interface TemplatePart {
  geometry: BufferGeometry;
  color: number;
  metal: number;
  rough: number;
  kind: SurfaceKind;
  /** Empty for a part that keeps its own colour. */
  colorRole: PaintRole | "";
  hostileName: LiveryPart;
}

/** A hull's shared geometry and its measures in model units; +z is forward. */
export interface ShipTemplate {
  heroId: string;
  name: string;
  size: readonly [number, number, number];
  engineColor: number;
  engines: { position: Vector3; radius: number }[];
  /** Seat of the turret. */
  mount: readonly [number, number, number];
  /** By material. */
  parts: ReadonlyMap<string, TemplatePart>;
}

const templates = new Map<string, ShipTemplate>();
const failed = new Set<string>();

/** A ship's hull; null when there is no design of it. The first call bakes it and may throw. */
export function shipTemplate(heroId: string): ShipTemplate | null {
  const design = SHIPS[heroId] ?? RAIDERS[heroId];
  if (!design) return null;
  let template = templates.get(heroId);
  if (!template) {
    template = bakeTemplate(heroId, design);
    templates.set(heroId, template);
  }
  return template;
}

/** A ship's hull, or null while it has none. A design that cannot be baked is told once, and its model file fetched. */
export function templateOf(heroId: string): ShipTemplate | null {
  if (failed.has(heroId)) return templates.get(heroId) ?? null;
  try {
    return shipTemplate(heroId);
  } catch (error) {
    failed.add(heroId);
    console.warn("Ship model failed:", heroId, error);
    fetchHull(heroId);
    return null;
  }
}

async function fetchHull(heroId: string): Promise<void> {
  try {
    templates.set(heroId, await loadHullFile(heroId));
    services.virizaHdShips?.upgradePlayer();
  } catch (error) {
    console.warn("HD ship could not load:", heroId, error);
  }
}

/** Ids of the hulls that are ready. */
export function bakedHulls(): string[] {
  return [...templates.keys()];
}

/** Bakes one more hull; false when all have had their turn. */
export function bakeNextHull(): boolean {
  const next = [...Object.keys(SHIPS), ...Object.keys(RAIDERS)].find((id) => !templates.has(id) && !failed.has(id));
  if (next) templateOf(next);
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
    const place = painted.indexOf(key);
    parts.set(key, {
      geometry,
      color,
      metal,
      rough,
      kind,
      colorRole: key === NOZZLE_CORE ? "trail" : place === 0 ? "frame" : place === 1 ? "wings" : "",
      hostileName: liveryOf(kind, place),
    });
  }
  return {
    heroId,
    name: design.name,
    size: bounds.getSize(new Vector3()).toArray(),
    parts,
    engineColor,
    engines: baked.engines.map(({ position, radius }) => ({ position: new Vector3(...position), radius })),
    mount: MOUNTS[heroId] ?? [0, 0.25, -0.3],
  };
}

function liveryOf(kind: SurfaceKind, place: number): LiveryPart {
  if (kind === "neon") return "cyan";
  if (kind === "glass") return "glass";
  if (kind !== "hull") return "dark";
  return place === 0 ? "hull" : place === 1 ? "wings" : "orange";
}
