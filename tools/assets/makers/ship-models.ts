/** Makes the fallback model files of all ships: their designs with fewer segments and without small details. */
import { Box3, type BufferGeometry, Vector3 } from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import type { PartRow, ShipDesign } from "../../../app/game/combat/ships/design.ts";
import { SHIPS } from "../../../app/game/combat/ships/designs/index.ts";
import { type HullFile, hullPath } from "../../../app/game/combat/ships/hull-file.ts";
import { bakeTemplate, type LiveryPart, type TemplatePart } from "../../../app/game/combat/ships/ship-template.ts";
import type { WriteAsset } from "../make-assets.ts";
import { toQuantizedMesh } from "../quantize-mesh.ts";

/** Segments of round bodies. */
const SEGMENTS = 16;

export default async function makeShipModels(writeAsset: WriteAsset): Promise<void> {
  for (const [id, design] of Object.entries(SHIPS)) {
    // `writeAsset` already starts in `app/assets/`, so the prefix has to go.
    const path = hullPath(id).replace("assets/", "");
    // A path such as `ship-raven.json` gives "raven", and then the name "Raven". A path that
    // doesn't match stays whole and would become the name.
    const word = path.replace(/.*ship-(.*)\.json/, "$1");
    const name = word.charAt(0).toUpperCase() + word.slice(1);
    await writeAsset(path, `${JSON.stringify(toFile(name, id, simplify(design)))}\n`);
  }
}

/**
 * Returns a new design with a new list of parts, because `SHIPS` belongs to the game. Lights are
 * dropped by type and details by surface. Lathes get the fixed segment count in place of their
 * own, and other parts pass through as they are.
 */
function simplify(design: ShipDesign): ShipDesign {
  const parts = design.parts
    .filter(([type, , surface]) => type !== "light" && surface !== "detail")
    .map((part): PartRow => {
      if (part[0] !== "lathe") return part;
      const [type, [profile, sx, sy], surface, options] = part;
      return [type, [profile, sx, sy, SEGMENTS], surface, options];
    });
  return { ...design, parts };
}

function toFile(name: string, id: string, design: ShipDesign): HullFile & { v: 1 } {
  const hull = bakeTemplate(id, design);
  const groups = new Map<LiveryPart, TemplatePart[]>();
  const accent = brightestTrim([...hull.parts.values()]);
  for (const part of hull.parts.values()) {
    const { hostileName: livery } = part;
    // The accent is compared by identity, so a single part becomes "orange". Other wings and
    // orange parts join "dark", and the rest keep their livery. Without any trim, `accent` is
    // undefined and there is no orange group.
    const key = part === accent ? "orange" : livery === "wings" || livery === "orange" ? "dark" : livery;
    groups.set(key, [...(groups.get(key) ?? []), part]);
  }

  // In the file, the hull is centred and its longest side is 2.
  const bounds = new Box3();
  // The cast relies on `bakeTemplate` having computed the boxes, as three.js leaves them null
  // until then.
  for (const { geometry } of hull.parts.values()) bounds.union(geometry.boundingBox as Box3);
  const middle = bounds.getCenter(new Vector3());
  // A hull of 8 by 2 by 4 gets a scale of 0.25 and becomes 2 by 0.5 by 1.
  const scale = 2 / Math.max(...hull.size);
  // Merging creates a new geometry, so the template's own parts don't move. The shift comes before
  // the scaling because `middle` is in the hull's original units.
  const merged = (parts: readonly TemplatePart[]): BufferGeometry =>
    mergeGeometries(parts.map(({ geometry }) => geometry))
      .translate(-middle.x, -middle.y, -middle.z)
      .scale(scale, scale, scale);
  const round = (value: number) => Number(value.toFixed(4));
  const [x, y, z] = hull.size;
  return {
    v: 1,
    name,
    size: [round(x * scale), round(y * scale), round(z * scale)],
    parts: Object.fromEntries(
      [...groups].map(([key, parts]) => {
        // A group has one colour, taken from its first part, even if its parts differ. As an
        // example of the rounding below, a channel of 100 is stored as 0.3922, which reads back as
        // 100; 0.3921 would give 99.
        const color = key === "cyan" ? hull.engineColor : (parts[0]?.color ?? 0);
        // Rounded up, because the reader rounds down.
        const channels = [color >> 16, (color >> 8) & 255, color & 255].map(
          (value) => Math.ceil((value / 255) * 1e4) / 1e4,
        );
        return [key, { color: channels, emissive: key === "cyan", ...toQuantizedMesh(merged(parts)) }];
      }),
    ),
    engines: hull.engines.map(({ position, radius }) => {
      // Cloned because `sub` and `multiplyScalar` change the vector in place. Engines need the
      // same shift and scale as the meshes to stay attached to them.
      const place = position.clone().sub(middle).multiplyScalar(scale);
      return [round(place.x), round(place.y), round(place.z), round(radius * scale)];
    }),
  };
}

/** The part that stands out most from the hull's main colour. */
function brightestTrim(parts: readonly TemplatePart[]): TemplatePart | undefined {
  const light = ({ color }: TemplatePart) => (color >> 16) + ((color >> 8) & 255) + (color & 255);
  // Brightness is the plain sum of the channels, so 0xff8000 counts as 383. `filter` makes a new
  // array, so sorting doesn't reorder the caller's. On a tie the earlier part wins.
  return parts
    .filter(({ hostileName }) => !["hull", "glass", "cyan"].includes(hostileName))
    .sort((a, b) => light(b) - light(a))[0];
}
