/** Reads the first mesh of a COLLADA text: its triangles, as they stand in the file. */
import type { BufferGeometry } from "three";
import { normalizeBufferGeometry } from "./model-geometry";

interface Source {
  values: number[];
  stride: number;
}

/** The model as a geometry of size 1; null when the text holds none. */
export function parseDaeGeometry(text: string): BufferGeometry | null {
  const file = new DOMParser().parseFromString(text, "text/xml");
  // Of a text that breaks off, the browser gives what came before.
  if (inside(file, "parsererror").length > 0) return null;
  const mesh = inside(inside(file, "geometry")[0], "mesh")[0];
  if (!mesh) return null;

  const sources = new Map<string, Source>();
  for (const source of children(mesh, "source")) {
    const values = inside(source, "float_array")[0];
    const stride = Number(inside(source, "accessor")[0]?.getAttribute("stride"));
    if (source.id && values) sources.set(source.id, { values: numbers(values), stride: stride > 0 ? stride : 3 });
  }
  // Triangles name the mesh's vertices, and those name their positions.
  for (const vertices of children(mesh, "vertices")) {
    const positions = children(vertices, "input").find((input) => input.getAttribute("semantic") === "POSITION");
    const source = positions && sources.get(sourceOf(positions));
    if (vertices.id && source) sources.set(vertices.id, source);
  }
  const coordinates = children(mesh, "triangles").flatMap((block) => corners(block, sources));
  return coordinates.length > 0 ? normalizeBufferGeometry(coordinates) : null;
}

/** The corners of one block of triangles. Each is a group of indices, one for each kind of data. */
function corners(block: Element, sources: Map<string, Source>): number[] {
  const inputs = children(block, "input");
  const of = (semantic: string) => inputs.find((input) => input.getAttribute("semantic") === semantic);
  const input = of("VERTEX") ?? of("POSITION");
  const indices = children(block, "p")[0];
  const source = input && sources.get(sourceOf(input));
  if (!indices || !source) return [];
  const offset = (element: Element) => Number(element.getAttribute("offset")) || 0;
  const step = Math.max(...inputs.map(offset)) + 1;
  return numbers(indices)
    .filter((_, i) => i % step === offset(input))
    .flatMap((index) => [0, 1, 2].map((axis) => source.values[index * source.stride + axis] ?? Number.NaN));
}

const numbers = (element: Element) => (element.textContent?.match(/\S+/g) ?? []).map(Number);
const sourceOf = (input: Element) => (input.getAttribute("source") ?? "").replace("#", "");

/** All elements of a name below another, whatever prefix they wear. */
function inside(root: Document | Element | undefined, name: string): Element[] {
  return root ? [...root.getElementsByTagNameNS("*", name)] : [];
}

const children = (root: Element, name: string) => [...root.children].filter((child) => child.localName === name);
