/** A ship in its pilot's colours: the pilot's own and those of teammates. */
import { type BufferGeometry, Group, type Material, Mesh } from "three";
import { HEROES } from "../../core/tables";
import { keepAlive } from "../../engine/scene/shared-marks";
import { coated, coatMaterial } from "./coat";
import { specMaterial } from "./materials";
import { addReactor, type ReactorState } from "./reactors";
import { type LiveryPart, type ShipTemplate, templateOf } from "./ship-template";

/** HD hulls are drawn this much larger than they are hit, for a camera that sees the whole carrier. */
export const SHIP_DISPLAY_SCALE = 1.6;

/** Names of the parts in the scene. */
const PART_NAMES: Readonly<Record<LiveryPart, string>> = {
  hull: "hdHullBody",
  wings: "hdHullWings",
  glass: "hdCanopyGlass",
  dark: "hdTrimDark",
  orange: "hdTrimAccent",
  cyan: "hdEngineGlow",
};

/** Ships whose engines are at work, with what their engines need to know. */
export const liveShips = new Map<Group, ReactorState>();

/** A hull without engines, its longer side as long as `targetSize`. Its materials are its own. */
export function createHull(template: ShipTemplate, targetSize: number, engineColor = template.engineColor): Group {
  const hull = new Group();
  hull.name = "hdShipModel";
  hull.userData.hdShip = true;
  for (const [key, part] of template.parts) {
    const color = part.colorRole === "trail" ? engineColor : part.color;
    const mesh = new Mesh(part.geometry, specMaterial(color, part.metal, part.rough, part.kind));
    mesh.name = PART_NAMES[part.hostileName];
    // The plating's shadow is the ship's; trim and lamps lie within it.
    mesh.castShadow = part.kind === "hull";
    mesh.receiveShadow = true;
    mesh.userData = { hdShipPart: key, disposeGeometry: false };
    if (part.colorRole) Object.assign(mesh.userData, { shipColorPart: part.colorRole, hdOriginalColor: color });
    hull.add(mesh);
  }
  return resized(hull, template, targetSize);
}

function resized(hull: Group, { size }: ShipTemplate, targetSize: number): Group {
  hull.scale.setScalar(targetSize / Math.max(size[0], size[2]));
  return hull;
}

/** A hull with its engines at work. */
export function createShip(template: ShipTemplate, targetSize: number, engineColor = template.engineColor): Group {
  return lightEngines(createHull(template, targetSize, engineColor), template, engineColor);
}

function lightEngines(ship: Group, template: ShipTemplate, engineColor = template.engineColor): Group {
  const nozzles = template.engines.map(({ position, radius }) => addReactor(ship, position, radius, engineColor));
  liveShips.set(ship, { nozzles, scale: ship.scale.x, lastPosition: null, speed: 0, boost: 0, own: false });
  return ship;
}

/** Hulls that nobody repaints: each is one shape, since a squad's ships would else cost as many draws as a fight. */
const plainHulls = new Map<string, BufferGeometry>();
let coat: Material | undefined;

function createPlainHull(template: ShipTemplate, targetSize: number): Group {
  let shape = plainHulls.get(template.heroId);
  if (!shape) {
    const parts = [...template.parts.values()];
    shape = keepAlive(coated(parts.map((part) => [part.geometry, [part.color, part.metal, part.rough, part.kind]])));
    plainHulls.set(template.heroId, shape);
  }
  coat ??= keepAlive(coatMaterial());
  const body = new Mesh(shape, coat);
  body.castShadow = body.receiveShadow = true;
  const hull = new Group().add(body);
  hull.name = "hdShipModel";
  hull.userData.hdShip = true;
  return resized(hull, template, targetSize);
}

/** A teammate's ship in a holder that the caller moves; the scout stands in for an unknown hull. */
export function createRemoteShip(heroId: string): Group | null {
  const template = templateOf(heroId) ?? templateOf("scout");
  if (!template) return null;
  const radius = HEROES.find((row) => row.id === heroId)?.radius ?? 0.45;
  const holder = new Group();
  holder.userData.hdRemoteShip = true;
  return holder.add(lightEngines(createPlainHull(template, radius * 3.3 * SHIP_DISPLAY_SCALE), template));
}
