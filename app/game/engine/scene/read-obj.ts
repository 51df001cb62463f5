/** Parses OBJ files. Only vertex positions, faces, and object or material names are used. */
import { type BufferGeometry, Group, Mesh, type MeshStandardMaterial } from "three";
import { ARENA_RADIUS } from "../../core/tables/constants";
import { flatGeometry, normalizeBufferGeometry } from "./model-geometry";

/** Returns each object of a rock pack as a geometry of size 1. */
export function parseRockObj(text: string): BufferGeometry[] {
  // Numbers as keys, since several objects may have the same name.
  let count = 0;
  const shapes = readShapes(text, "o", () => String(count++));
  return [...shapes.values()].map(normalizeBufferGeometry);
}

/** Height and radius of the deck in the file. In the scene it is just above 0 and fills the arena. */
const FILE_DECK = { height: 2.25, radius: 15.4 };
const DECK_HEIGHT = 0.1;

/** Returns the carrier platform with one mesh per material, or null if the file contains no faces. */
export function parseCarrierPlatformObj(
  text: string,
  materialOf: (name: string) => MeshStandardMaterial,
): Group | null {
  const shapes = readShapes(text, "usemtl", (name) => name, "deck");
  if (shapes.size === 0) return null;
  const platform = new Group();
  platform.name = "DrovanneCarrierPlatform";
  const scale = ARENA_RADIUS / FILE_DECK.radius;
  for (const [name, coordinates] of shapes) {
    const geometry = flatGeometry(coordinates)
      .scale(scale, scale, scale)
      .translate(0, DECK_HEIGHT - FILE_DECK.height * scale, 0);
    const mesh = new Mesh(geometry, materialOf(name));
    mesh.name = `platform-${name}`;
    mesh.castShadow = mesh.receiveShadow = true;
    platform.add(mesh);
  }
  return platform;
}

/** Groups the file's triangles by the names in the `divider` lines ("o" or "usemtl"). */
function readShapes(text: string, divider: string, keyOf: (name: string) => string, first = ""): Map<string, number[]> {
  const vertices: number[][] = [];
  const shapes = new Map<string, number[]>();
  let key = first;
  for (const line of text.split(/\r?\n/)) {
    const [kind, ...words] = line.trim().split(/\s+/);
    if (kind === "v") vertices.push([Number(words[0]), Number(words[1]), Number(words[2])]);
    else if (kind === divider) key = keyOf(words[0] ?? "");
    else if (kind === "f") {
      const face = words.map((word) => vertices[Number.parseInt(word, 10) - 1]);
      for (let i = 1; i + 1 < face.length; i++) {
        const [a, b, c] = [face[0], face[i], face[i + 1]];
        if (!a || !b || !c) continue;
        const shape = shapes.get(key) ?? [];
        shapes.set(key, shape);
        shape.push(...a, ...b, ...c);
      }
    }
  }
  return shapes;
}
