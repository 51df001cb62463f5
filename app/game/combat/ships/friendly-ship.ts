/** Builds the ships of the player and of teammates. */
import { type BufferGeometry, Group, type Material, Mesh } from "three";
import { HEROES } from "../../core/tables";
import { getOrCreate } from "../../core/values/maps";
import { drawInBatch } from "../../engine/effects/shot-batch";
import { keepAlive } from "../../engine/scene/shared-resources";
import { specMaterial } from "./materials";
import { mergedPartsMaterial, mergeParts } from "./merged-parts";
import { addReactor, type ReactorState } from "./reactors";
import { type LiveryPart, type ShipTemplate, type TemplatePart, tryShipTemplate } from "./ship-template";

/** How much larger hulls are drawn than their hit radius, because the camera shows the whole carrier from afar. */
export const SHIP_DISPLAY_SCALE = 1.6;

/** The meshes' names in the scene. */
const PART_NAMES: Readonly<Record<LiveryPart, string>> = {
  hull: "hdHullBody",
  wings: "hdHullWings",
  glass: "hdCanopyGlass",
  dark: "hdTrimDark",
  orange: "hdTrimAccent",
  cyan: "hdEngineGlow",
};

/** All ships with running engines, and the state of their engines. */
export const liveShips = new Map<Group, ReactorState>();

/** Glass, trim and lamps, which can't be repainted and have no plating. */
const isFitting = ({ kind, colorRole }: TemplatePart) => kind !== "hull" && !colorRole;

const mergedShapes = new Map<string, BufferGeometry>();

/** Returns a ship's fittings, or its whole hull, as one geometry. */
function mergedParts({ heroId, parts }: ShipTemplate, which: "fittings" | "hull"): BufferGeometry {
  return getOrCreate(mergedShapes, `${heroId} ${which}`, () => {
    const merged = [...parts.values()].filter((part) => which === "hull" || isFitting(part));
    return keepAlive(
      mergeParts(merged.map((part) => [part.geometry, [part.color, part.metal, part.rough, part.kind]])),
    );
  });
}

/** Creates a hull without engines that is `targetSize` long on its longer side. Its materials aren't shared. */
export function createHull(template: ShipTemplate, targetSize: number, engineColor = template.engineColor): Group {
  const hull = new Group();
  hull.name = "hdShipModel";
  hull.userData.hdShip = true;
  for (const [key, part] of template.parts) {
    if (isFitting(part)) continue;
    const color = part.colorRole === "trail" ? engineColor : part.color;
    const mesh = new Mesh(part.geometry, specMaterial(color, part.metal, part.rough, part.kind));
    mesh.name = PART_NAMES[part.hostileName];
    mesh.castShadow = part.kind === "hull";
    mesh.receiveShadow = true;
    mesh.userData = { hdShipPart: key, disposeGeometry: false };
    if (part.colorRole) Object.assign(mesh.userData, { shipColorPart: part.colorRole, hdOriginalColor: color });
    hull.add(mesh);
  }
  const fittings = new Mesh(mergedParts(template, "fittings"), mergedPartsMaterial());
  fittings.name = "hdFittings";
  fittings.receiveShadow = true; // they cast none, because they lie within the plating's
  fittings.userData = { hdShipPart: "fittings", disposeGeometry: false };
  return resize(hull.add(fittings), template, targetSize);
}

function resize(hull: Group, { size }: ShipTemplate, targetSize: number): Group {
  hull.scale.setScalar(targetSize / Math.max(size[0], size[2]));
  return hull;
}

/** Creates a hull with running engines. */
export function createShip(template: ShipTemplate, targetSize: number, engineColor = template.engineColor): Group {
  return startEngines(createHull(template, targetSize, engineColor), template, engineColor);
}

function startEngines(ship: Group, template: ShipTemplate, engineColor = template.engineColor): Group {
  const nozzles = template.engines.map(({ position, radius }) => addReactor(ship, position, radius, engineColor));
  drawInBatch(ship);
  liveShips.set(ship, { nozzles, scale: ship.scale.x, lastPosition: null, speed: 0, boost: 0, isPlayer: false });
  return ship;
}

let mergedHullMaterial: Material | undefined;

/**
 * Creates a hull as a single mesh, which can't be repainted. With separate parts, a squad would cost as many draw calls
 * as the fight.
 */
function createMergedHull(template: ShipTemplate, targetSize: number): Group {
  mergedHullMaterial ??= keepAlive(mergedPartsMaterial());
  const body = new Mesh(mergedParts(template, "hull"), mergedHullMaterial);
  body.castShadow = body.receiveShadow = true;
  const hull = new Group().add(body);
  hull.name = "hdShipModel";
  hull.userData.hdShip = true;
  return resize(hull, template, targetSize);
}

/** Creates a teammate's ship inside a group that the caller moves. An unknown hull is shown as a scout. */
export function createRemoteShip(heroId: string): Group | null {
  const template = tryShipTemplate(heroId) ?? tryShipTemplate("scout");
  if (!template) return null;
  const radius = HEROES.find((row) => row.id === heroId)?.radius ?? 0.45;
  const holder = new Group();
  holder.userData.hdRemoteShip = true;
  return holder.add(startEngines(createMergedHull(template, radius * 3.3 * SHIP_DISPLAY_SCALE), template));
}
