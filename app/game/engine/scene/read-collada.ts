/** Parses the triangles of the first mesh in a COLLADA file. */
import type { BufferGeometry } from "three";
import { normalizeBufferGeometry } from "./model-geometry";

interface Source {
  values: number[];
  stride: number;
}

/** Returns the model scaled to size 1, or null if the file contains no mesh. */
export function parseDaeGeometry(text: string): BufferGeometry | null {
  const file = new DOMParser().parseFromString(text, "text/xml");
  // For a truncated file, the browser returns the part that it could parse.
  if (descendants(file, "parsererror").length > 0) return null;
  const mesh = descendants(descendants(file, "geometry")[0], "mesh")[0];
  if (!mesh) return null;

  const sources = new Map<string, Source>();
  for (const source of children(mesh, "source")) {
    const values = descendants(source, "float_array")[0];
    const stride = Number(descendants(source, "accessor")[0]?.getAttribute("stride"));
    if (source.id && values) sources.set(source.id, { values: numbers(values), stride: stride > 0 ? stride : 3 });
  }
  // Triangles refer to the <vertices> element, which refers to the source of the positions.
  for (const vertices of children(mesh, "vertices")) {
    const positions = children(vertices, "input").find((input) => input.getAttribute("semantic") === "POSITION");
    const source = positions && sources.get(sourceOf(positions));
    if (vertices.id && source) sources.set(vertices.id, source);
  }
  const coordinates = children(mesh, "triangles").flatMap((block) => triangleCoordinates(block, sources));
  return coordinates.length > 0 ? normalizeBufferGeometry(coordinates) : null;
}

/** The vertex coordinates of a <triangles> element. Each vertex has one index for every input (position, normal, …). */
function triangleCoordinates(block: Element, sources: Map<string, Source>): number[] {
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

/** All descendants with a tag name, with any namespace prefix. */
function descendants(root: Document | Element | undefined, name: string): Element[] {
  return root ? [...root.getElementsByTagNameNS("*", name)] : [];
}

const children = (root: Element, name: string) => [...root.children].filter((child) => child.localName === name);
