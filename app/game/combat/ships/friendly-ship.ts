/** Builds the ships of the player and of teammates. */
import { type BufferGeometry, Group, type Material, Mesh } from "three";
import { HEROES } from "../../core/tables";
import { drawInBatch } from "../../engine/effects/shot-batch";
import { keepAlive } from "../../engine/scene/shared-resources";
import { specMaterial } from "./materials";
import { mergedPartsMaterial, mergeParts } from "./merged-parts";
import { addReactor, type ReactorState } from "./reactors";
import { type LiveryPart, type ShipTemplate, tryShipTemplate } from "./ship-template";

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

/** Creates a hull without engines that is `targetSize` long on its longer side. Its materials aren't shared. */
export function createHull(template: ShipTemplate, targetSize: number, engineColor = template.engineColor): Group {
  const hull = new Group();
  hull.name = "hdShipModel";
  hull.userData.hdShip = true;
  for (const [key, part] of template.parts) {
    const color = part.colorRole === "trail" ? engineColor : part.color;
    const mesh = new Mesh(part.geometry, specMaterial(color, part.metal, part.rough, part.kind));
    mesh.name = PART_NAMES[part.hostileName];
    // Trim and lamps lie within the plating's shadow.
    mesh.castShadow = part.kind === "hull";
    mesh.receiveShadow = true;
    mesh.userData = { hdShipPart: key, disposeGeometry: false };
    if (part.colorRole) Object.assign(mesh.userData, { shipColorPart: part.colorRole, hdOriginalColor: color });
    hull.add(mesh);
  }
  return resize(hull, template, targetSize);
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

/**
 * The hulls of teammates, merged into one geometry each: separate parts would cost a squad as many draw calls as the
 * whole fight. They can't be repainted.
 */
const mergedHulls = new Map<string, BufferGeometry>();
let mergedHullMaterial: Material | undefined;

function createMergedHull(template: ShipTemplate, targetSize: number): Group {
  let shape = mergedHulls.get(template.heroId);
  if (!shape) {
    const parts = [...template.parts.values()];
    shape = keepAlive(
      mergeParts(parts.map((part) => [part.geometry, [part.color, part.metal, part.rough, part.kind]])),
    );
    mergedHulls.set(template.heroId, shape);
  }
  mergedHullMaterial ??= keepAlive(mergedPartsMaterial());
  const body = new Mesh(shape, mergedHullMaterial);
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
