/** Makes the meteors: one rock model, and textures for its four skins (colour, normals, surface and glow). */
import sharp from "sharp";
import { type BufferGeometry, Matrix3, Vector3 } from "three";
import { clamp01, lerp, smoothstep } from "../../../app/game/core/values/math.ts";
import type { WriteAsset } from "../make-assets.ts";
import { toQuantizedMesh } from "../quantize-mesh.ts";
import { shapeRock } from "../rock-shape.ts";
import { addSphereUvs } from "../sphere-uvs.ts";

const WIDTH = 512;
const HEIGHT = 256;

type Rgb = readonly [red: number, green: number, blue: number];

interface Skin {
  /** Colours of the deepest pits, the normal ground and the raised edges. */
  pit: Rgb;
  ground: Rgb;
  edge: Rgb;
  /** Roughness and metalness (0 to 1) of the ground and of the edges. */
  rough: readonly [number, number];
  metal: readonly [number, number];
  /** Strength of the normal map. */
  relief: number;
  /** Depth of the cracks, and the darkest and brightest colour that glows in them. */
  cracks: number;
  glow?: readonly [Rgb, Rgb];
}

const SKINS: Readonly<Record<string, Skin>> = {
  rock: {
    pit: [34, 26, 22],
    ground: [104, 84, 70],
    edge: [176, 150, 126],
    rough: [0.95, 0.78],
    metal: [0, 0],
    relief: 1,
    cracks: 0.5,
  },
  iron: {
    pit: [38, 34, 36],
    ground: [110, 108, 116],
    edge: [206, 198, 188],
    rough: [0.62, 0.3],
    metal: [0.55, 0.95],
    relief: 0.8,
    cracks: 0.25,
  },
  ice: {
    pit: [22, 52, 84],
    ground: [104, 152, 190],
    edge: [226, 244, 252],
    rough: [0.42, 0.16],
    metal: [0, 0],
    relief: 0.75,
    cracks: 0.7,
  },
  molten: {
    pit: [14, 9, 8],
    ground: [40, 31, 29],
    edge: [88, 70, 62],
    rough: [0.92, 0.7],
    metal: [0, 0.1],
    relief: 1.1,
    cracks: 1,
    glow: [
      [120, 12, 0],
      [255, 178, 62],
    ],
  },
};

/** A pseudo-random number (0 to 1) for integer coordinates. */
function grain(x: number, y: number, z: number): number {
  let state = Math.imul(x, 374761393) ^ Math.imul(y, 668265263) ^ Math.imul(z, 2147483647 - 19);
  state = Math.imul(state ^ (state >>> 13), 1274126177);
  return ((state ^ (state >>> 16)) >>> 0) / 2 ** 32;
}

const step = (from: number, to: number, value: number) => smoothstep(clamp01((value - from) / (to - from)));

function noise(x: number, y: number, z: number): number {
  const [i, j, k] = [Math.floor(x), Math.floor(y), Math.floor(z)];
  const [u, v, w] = [smoothstep(x - i), smoothstep(y - j), smoothstep(z - k)];
  const row = (dj: number, dk: number) => lerp(grain(i, j + dj, k + dk), grain(i + 1, j + dj, k + dk), u);
  return lerp(lerp(row(0, 0), row(1, 0), v), lerp(row(0, 1), row(1, 1), v), w);
}

/** Fractal noise: several octaves, each finer and weaker. */
function fractalNoise(x: number, y: number, z: number, count: number): number {
  let sum = 0;
  let weight = 0.5;
  for (let layer = 0; layer < count; layer++) {
    sum += weight * noise(x, y, z);
    [x, y, z, weight] = [x * 2.03 + 7, y * 2.03 + 3, z * 2.03 + 11, weight * 0.5];
  }
  return sum / (1 - 0.5 ** count);
}

/** Height of the ground and strength of the cracks at a point on the unit sphere. */
function surfaceAt(x: number, y: number, z: number): { height: number; crack: number } {
  const bend = fractalNoise(x * 3 + 20, y * 3, z * 3, 2);
  const ridges = 1 - Math.abs(fractalNoise(x * 3.1 + bend, y * 3.1, z * 3.1 + bend, 4) * 2 - 1) * 2.2;
  const grit = fractalNoise(x * 13 + 5, y * 13, z * 13, 3);
  const plates = Math.abs(fractalNoise(x * 2.3 + 40, y * 2.3 + bend * 0.8, z * 2.3, 3) * 2 - 1);
  const crack = step(0.085, 0.01, plates) * step(0.35, 0.6, noise(x * 1.9 + 60, y * 1.9, z * 1.9) + 0.12);
  return { height: 0.5 * ridges + 0.5 * grit, crack };
}

/** Returns a function that measures a rock's radius in a direction. */
function radiusOf(rock: BufferGeometry): (direction: Vector3) => number {
  const position = rock.getAttribute("position");
  const corners = Array.from(rock.index?.array ?? [], (i) => new Vector3().fromBufferAttribute(position, i));
  const faces: Matrix3[] = [];
  for (let i = 0; i < corners.length; i += 3) {
    const [a, b, c] = corners.slice(i, i + 3) as [Vector3, Vector3, Vector3];
    faces.push(new Matrix3(a.x, b.x, c.x, a.y, b.y, c.y, a.z, b.z, c.z).invert());
  }
  const weights = new Vector3();
  return (direction) => {
    for (const face of faces) {
      // The direction is a sum of the face's corners. No weight is negative if it passes through the face.
      const { x, y, z } = weights.copy(direction).applyMatrix3(face);
      if (Math.min(x, y, z) > -1e-6) return 1 / (x + y + z);
    }
    throw new Error("The rock has a hole.");
  };
}

/**
 * Creates the rock, and the relief that all skins share, as one value per pixel. The first row is the north pole.
 *
 * The model has few triangles, because many meteors fall at once. `bumps` is how much higher the surface of a finer model
 * is. They go into the normal maps, so that the rock doesn't look smooth.
 */
function createRock() {
  const fineRadius = radiusOf(shapeRock({ seed: 77, detail: 13, craters: 7 }));
  const rock = shapeRock({ seed: 77, detail: 6, craters: 7 });
  const position = rock.getAttribute("position");
  const direction = new Vector3();
  for (let i = 0; i < position.count; i++) {
    direction.fromBufferAttribute(position, i).normalize();
    direction.setLength(fineRadius(direction));
    position.setXYZ(i, direction.x, direction.y, direction.z);
  }
  const radius = radiusOf(rock);

  const heights = new Float32Array(WIDTH * HEIGHT);
  const cracks = new Float32Array(WIDTH * HEIGHT);
  const bumps = new Float32Array(WIDTH * HEIGHT);
  for (let at = 0; at < heights.length; at++) {
    const around = ((at % WIDTH) / WIDTH - 0.5) * 2 * Math.PI;
    const down = ((Math.floor(at / WIDTH) + 0.5) / HEIGHT) * Math.PI;
    direction.set(Math.sin(down) * Math.cos(around), Math.cos(down), Math.sin(down) * Math.sin(around));
    const { height, crack } = surfaceAt(direction.x, direction.y, direction.z);
    heights[at] = height;
    cracks[at] = crack;
    bumps[at] = fineRadius(direction) - radius(direction);
  }
  return { rock: addSphereUvs(rock), heights, cracks, bumps };
}

export default async function makeMeteors(writeAsset: WriteAsset): Promise<void> {
  const { rock, heights, cracks, bumps } = createRock();
  // The file format needs positions from -1 to 1.
  const reach = Math.max(...Array.from(rock.getAttribute("position").array, Math.abs));
  rock.scale(1 / reach, 1 / reach, 1 / reach);
  await writeAsset("meteors-hd/viriza-geometry.json", JSON.stringify({ v: 1, posScale: 1, ...toQuantizedMesh(rock) }));

  const levels = Float32Array.from(heights).sort();
  const [low, high] = [levels[Math.floor(levels.length * 0.02)] ?? 0, levels[Math.floor(levels.length * 0.98)] ?? 1];
  for (const [name, skin] of Object.entries(SKINS)) {
    const ground = heights.map(
      (height, at) => clamp01((height - low) / (high - low)) - 0.5 * skin.cracks * (cracks[at] ?? 0),
    );
    const write = async (kind: string, paint: (at: number) => Rgb, quality: number) => {
      const pixels = Buffer.alloc(WIDTH * HEIGHT * 3);
      for (let at = 0; at < ground.length; at++) pixels.set(paint(at).map(toByte), at * 3);
      const picture = sharp(pixels, { raw: { width: WIDTH, height: HEIGHT, channels: 3 } });
      await writeAsset(`meteors-hd/${name}-${kind}.webp`, await picture.webp({ quality, effort: 6 }).toBuffer());
    };
    await write("color", (at) => colorOf(skin, ground[at] ?? 0), 82);
    await write("normal", (at) => normalAt(slopeAt(ground, at), slopeAt(bumps, at), at, skin.relief), 86);
    await write("orm", (at) => surfaceOf(skin, ground[at] ?? 0), 78);
    const { glow } = skin;
    if (glow) await write("emissive", (at) => glowOf(glow, cracks[at] ?? 0, ground[at] ?? 0), 82);
  }
}

const toByte = (value: number) => Math.round(Math.min(255, Math.max(0, value)));
const blend = (a: Rgb, b: Rgb, t: number): Rgb => [lerp(a[0], b[0], t), lerp(a[1], b[1], t), lerp(a[2], b[2], t)];

function colorOf({ pit, ground, edge }: Skin, height: number): Rgb {
  return height < 0.5 ? blend(pit, ground, step(-0.1, 0.5, height)) : blend(ground, edge, step(0.5, 1.05, height));
}

/** How much the height falls to the right and rises downwards, over two pixels. */
function slopeAt(heights: Float32Array, at: number): readonly [number, number] {
  const x = at % WIDTH;
  const y = Math.floor(at / WIDTH);
  const height = (dx: number, dy: number) =>
    heights[Math.min(HEIGHT - 1, Math.max(0, y + dy)) * WIDTH + ((x + dx + WIDTH) % WIDTH)] ?? 0;
  return [height(-1, 0) - height(1, 0), height(0, 1) - height(0, -1)];
}

const normal = new Vector3();

/** The pixel of the normal map. */
function normalAt([x, y]: readonly [number, number], bump: readonly [number, number], at: number, relief: number): Rgb {
  // Pixels near the poles cover less distance on the sphere.
  const width = Math.max(0.15, Math.sin(((Math.floor(at / WIDTH) + 0.5) / HEIGHT) * Math.PI));
  // Two pixels are 2 * PI / HEIGHT on the sphere. The renderer halves slopes to the side, because the texture is wider.
  const steepness = HEIGHT / (2 * Math.PI);
  normal
    .set((x * 3.6 * relief) / width + 2 * steepness * bump[0], y * 3.6 * relief + steepness * bump[1], 1)
    .normalize();
  return [127.5 + 127.5 * normal.x, 127.5 + 127.5 * normal.y, 127.5 + 127.5 * normal.z];
}

/** The pixel of the surface map: occlusion, roughness and metalness. */
function surfaceOf({ rough, metal }: Skin, height: number): Rgb {
  const t = step(0.25, 0.95, height);
  return [255 * lerp(0.35, 1, step(-0.2, 0.5, height)), 255 * lerp(...rough, t), 255 * lerp(...metal, t)];
}

function glowOf([dark, bright]: readonly [Rgb, Rgb], crack: number, height: number): Rgb {
  const heat = clamp01(crack * 1.15 + 0.35 * step(0.16, -0.1, height));
  const color = blend(dark, bright, heat * heat);
  const shine = step(0.04, 0.5, heat);
  return [color[0] * shine, color[1] * shine, color[2] * shine];
}
