/** Loads hulls from model files: the fallback for a ship whose design can't be baked. */
import { BufferGeometry, Vector3 } from "three";
import { HEROES } from "../../core/tables";
import { loadTextAsset } from "../../engine/scene/asset-files";
import { type QuantizedMesh, readQuantizedMesh } from "../../engine/scene/quantized-mesh";
import { keepAlive } from "../../engine/scene/shared-resources";
import type { Triple } from "./design";
import type { LiveryPart, PaintRole, ShipTemplate, TemplatePart } from "./ship-template";

/** The longest side of the hull is 2 units. */
export interface HullFile {
  name: string;
  size: Triple;
  /** Colour channels range from 0 to 1. */
  parts: Partial<Record<LiveryPart, QuantizedMesh & { color: Triple; emissive: boolean }>>;
  engines?: readonly (readonly [x: number, y: number, z: number, radius: number])[];
}

type Surface = Pick<TemplatePart, "metal" | "rough" | "kind">;

const TRIM: Surface = { metal: 0.5, rough: 0.55, kind: "hull" };
const PLATING: Surface = { metal: 0.47, rough: 0.48, kind: "hull" };
const SURFACES: Readonly<Record<LiveryPart, Surface>> = {
  hull: PLATING,
  wings: PLATING,
  dark: TRIM,
  orange: TRIM,
  glass: { metal: 0, rough: 0, kind: "glass" },
  cyan: { metal: 0, rough: 0, kind: "neon" },
};
const ROLES: Readonly<Partial<Record<LiveryPart, PaintRole>>> = { hull: "frame", wings: "wings", cyan: "trail" };
/** Faces further out than this share of the half span belong to the wings. */
const WING_ROOT = 0.4;

/** The path of a ship's model file. It lies beside the ship's preview picture and has a matching name. */
export function hullPath(heroId: string): string {
  const picture = HEROES.find((row) => row.id === heroId)?.previewSprite ?? "";
  return picture.replace(/preview-(\w+)\.png$/, "ship-$1.json");
}

export async function loadHullFile(heroId: string): Promise<ShipTemplate> {
  return readHullFile(heroId, JSON.parse(await loadTextAsset(hullPath(heroId))));
}

export function readHullFile(heroId: string, { name, size, parts: meshes, engines = [] }: HullFile): ShipTemplate {
  const parts = new Map<LiveryPart, TemplatePart>();
  const add = (key: LiveryPart, geometry: BufferGeometry, color: number) =>
    parts.set(key, { geometry, color, ...SURFACES[key], colorRole: ROLES[key] ?? "", hostileName: key });
  for (const [key, mesh] of Object.entries(meshes) as [LiveryPart, NonNullable<HullFile["parts"]["hull"]>][]) {
    const geometry = readQuantizedMesh(mesh);
    const color = mesh.color.reduce((sum, channel) => sum * 256 + Math.floor(channel * 255), 0);
    if (key === "hull") {
      const [body, wings] = splitHull(geometry);
      add("hull", body, color);
      add("wings", wings, color);
    } else {
      add(key, geometry, color);
    }
  }
  return {
    heroId,
    name,
    size,
    parts,
    engineColor: parts.get("cyan")?.color ?? 0x49f5ff,
    engines: engines.map(([x, y, z, radius]) => ({ position: new Vector3(x, y, z), radius })),
    mount: [0, 0.25, -0.3],
  };
}

/** Splits the hull into body and wings, which players paint separately. Both share the same vertices. */
function splitHull(hull: BufferGeometry): [body: BufferGeometry, wings: BufferGeometry] {
  const position = hull.getAttribute("position");
  const corners = hull.index?.array ?? [];
  let halfSpan = 0;
  for (let i = 0; i < position.count; i++) halfSpan = Math.max(halfSpan, Math.abs(position.getX(i)));
  const body: number[] = [];
  const wings: number[] = [];
  for (let i = 0; i < corners.length; i += 3) {
    const triangle = Array.from(corners.slice(i, i + 3));
    const middle = triangle.reduce((sum, corner) => sum + position.getX(corner), 0) / 3;
    (Math.abs(middle) > WING_ROOT * halfSpan ? wings : body).push(...triangle);
  }
  const half = (triangles: number[]) => {
    const geometry = new BufferGeometry();
    Object.assign(geometry.attributes, hull.attributes);
    geometry.setIndex(triangles);
    geometry.computeBoundingSphere();
    return keepAlive(geometry);
  };
  return [half(body), half(wings)];
}
