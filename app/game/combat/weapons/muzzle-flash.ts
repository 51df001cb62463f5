/**
 * Builds a gun's muzzle flash, with one part for each barrel. The turret animates it by calling `set` in each frame.
 */
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferGeometry,
  CanvasTexture,
  DoubleSide,
  Group,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  OctahedronGeometry,
  PlaneGeometry,
  RingGeometry,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
  type Texture,
  Vector3,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { linearColor } from "../../core/scene/linear-colour";
import { publish } from "../../core/services";
import { toWeaponId } from "../../core/tables";
import { randomBetween } from "../../core/values/random";
import { keepAlive } from "../../engine/scene/shared-resources";
import { MUZZLE_LOOKS, type MuzzleLook, SIZE_FACTORS } from "./muzzle-flash.data";

/** Position of a barrel's muzzle. Barrels point along +z. */
type MuzzlePosition = readonly [number, number, number];

interface MuzzleFlash {
  /** Add it to the object that the muzzle positions are relative to. */
  group: Group;
  /** Shows the flash on one barrel, or on all. `progress` goes from 0, the shot, to 1, when the flash is over. */
  set(progress: number, barrel?: number): void;
  look: MuzzleLook;
}

type Kind = "flame" | "star" | "glow" | "ring" | "puff" | "spark";

interface Part {
  kind: Kind;
  node: Mesh<BufferGeometry, MeshBasicMaterial> | Sprite;
  base: readonly [number, number, number];
  /** The direction in which a spark flies. */
  direction?: Vector3;
}

const SIZE = 128;

function paintTexture(paint: (context: CanvasRenderingContext2D) => void): Texture {
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = SIZE;
  paint(canvas.getContext("2d") as CanvasRenderingContext2D);
  return keepAlive(new CanvasTexture(canvas));
}

/** A white dot that fades to half its opacity at `half` of its radius, and to nothing at its edge. */
function paintDot(context: CanvasRenderingContext2D, radius: number, half = 0.5): void {
  const dot = context.createRadialGradient(SIZE / 2, SIZE / 2, 0, SIZE / 2, SIZE / 2, radius);
  dot.addColorStop(0, "#fff");
  dot.addColorStop(half, "#ffffff80");
  dot.addColorStop(1, "#fff0");
  context.fillStyle = dot;
  context.fillRect(0, 0, SIZE, SIZE);
}

/** Two crossed streaks of light with a bright centre. */
function paintStar(context: CanvasRenderingContext2D): void {
  const middle = SIZE / 2;
  for (const [x, y] of [
    [62, 0],
    [0, 40],
  ] as const) {
    const streak = context.createLinearGradient(middle - x, middle - y, middle + x, middle + y);
    streak.addColorStop(0, "#fff0");
    streak.addColorStop(0.5, "#fff");
    streak.addColorStop(1, "#fff0");
    context.fillStyle = streak;
    for (let i = 0; i < 2; i++)
      context.fillRect(middle - (x || 2.5), middle - (y || 2.5), 2 * (x || 2.5), 2 * (y || 2.5));
  }
  paintDot(context, 22);
}

/** A flame that is narrow at the muzzle, widest after a third of its length, and ends in a point. */
function paintFlame(context: CanvasRenderingContext2D): void {
  const image = context.createImageData(SIZE, SIZE);
  for (let y = 0; y < SIZE; y++) {
    const t = y / (SIZE - 1);
    const width = (1 - t) ** 0.7 * (0.35 + 0.65 * Math.sin((Math.min(1, 3 * t) * Math.PI) / 2));
    for (let x = 0; x < SIZE; x++) {
      const cover = Math.max(0, 1 - Math.abs(x / 63.5 - 1) / Math.max(0.02, width));
      image.data.set([255, 255, 255, cover ** 1.5 * (1 - 0.4 * t) * 255], (y * SIZE + x) * 4);
    }
  }
  context.putImageData(image, 0, 0);
}

/** Three crossed planes along the barrel, with the top of the texture at the muzzle. */
function flameShape(): BufferGeometry {
  return mergeGeometries(
    [0, 60, 120].map((degrees) =>
      new PlaneGeometry(1, 1)
        .rotateX(-Math.PI / 2)
        .translate(0, 0, 0.5)
        .rotateZ((degrees * Math.PI) / 180),
    ),
  ) as BufferGeometry;
}

let shared: ReturnType<typeof makeShared> | undefined;

/** Textures and geometries that all flashes share. */
function makeShared() {
  return {
    star: paintTexture(paintStar),
    glow: paintTexture((context) => paintDot(context, SIZE / 2, 0.3)),
    flameMap: paintTexture(paintFlame),
    flame: keepAlive(flameShape()),
    ring: keepAlive(new RingGeometry(0.8, 1, 32)),
    puff: keepAlive(new SphereGeometry(1, 16, 10)),
    spark: keepAlive(new BoxGeometry()),
    shard: keepAlive(new OctahedronGeometry()),
  };
}

const GLOWING = { transparent: true, depthWrite: false, blending: AdditiveBlending, toneMapped: false } as const;

/** Moves a part forward, out of the barrel. */
function moveForward<T extends Object3D>(node: T, distance: number): T {
  node.position.z = distance;
  return node;
}

function barrelParts({ c, k, len, w, star, ring, puff, sparks, shards, fire }: MuzzleLook): Part[] {
  shared ??= makeShared();
  const { flameMap, flame, star: starMap, glow: glowMap, ...shapes } = shared;
  const sheet = (shape: BufferGeometry, color: number, map: Texture | null = null) =>
    new Mesh(
      shape,
      new MeshBasicMaterial({ color: linearColor(color), map, side: DoubleSide, forceSinglePass: true, ...GLOWING }),
    );
  const light = (color: number, map: Texture) =>
    new Sprite(new SpriteMaterial({ color: linearColor(color), map, ...GLOWING }));
  const all = (size: number) => [size, size, size] as const;

  const parts: Part[] = [
    { kind: "flame", node: sheet(flame, c, flameMap), base: [2 * w, 2 * w, len] },
    { kind: "flame", node: sheet(flame, k, flameMap), base: [w, w, 0.55 * len] },
    { kind: "star", node: moveForward(light(k, starMap), 0.01), base: all(star) },
    { kind: "glow", node: light(c, glowMap), base: all(1.8 * star) },
  ];
  if (fire) {
    for (const [i, angle] of [0, 120, 240].entries()) {
      const lick = sheet(flame, i ? c : k, flameMap);
      const turn = (angle * Math.PI) / 180;
      lick.rotation.set(0.5 * Math.sin(turn), 0.5 * Math.cos(turn), 0);
      parts.push({ kind: "flame", node: lick, base: [1.6 * w, 1.6 * w, 0.6 * len] });
    }
  }
  if (ring) parts.push({ kind: "ring", node: moveForward(sheet(shapes.ring, c), 0.02), base: all(ring) });
  if (puff) parts.push({ kind: "puff", node: moveForward(sheet(shapes.puff, c), 0.04), base: all(puff) });
  for (let i = 0; i < (sparks ?? shards ?? 0); i++) {
    parts.push({
      kind: "spark",
      node: shards ? sheet(shapes.shard, 0xffffff) : sheet(shapes.spark, k),
      base: all(shards ? 0.014 : 0.008),
      direction: new Vector3(randomBetween(-0.45, 0.45), randomBetween(-0.45, 0.45), 1).normalize(),
    });
  }
  return parts;
}

function animate({ kind, node, base: [x, y, z], direction }: Part, p: number): void {
  const grow = Math.min(1, p / 0.15);
  const fade = Math.max(0, 1 - p);
  const size = {
    flame: 0.6 + 0.4 * grow,
    star: 0.5 + 0.8 * grow,
    glow: 0.7 + 0.8 * p,
    ring: 0.4 + 2.2 * p,
    puff: 0.5 + 1.6 * p,
    spark: 1 - 0.6 * p,
  }[kind];
  node.scale.set(x * size, y * size, z * (kind === "flame" ? Math.max(0.001, grow * (1 + 0.4 * p)) : size));
  node.material.opacity = kind === "ring" ? 0.8 * fade : kind === "puff" ? 0.5 * fade : fade ** 1.4;
  if (!direction) return;
  node.position.copy(direction).multiplyScalar(0.35 * p);
  node.rotation.set(6 * p, 4 * p, 0);
}

/** Builds a gun's flash. An unknown id gets the first gun's. */
function build(id: string, muzzles: readonly MuzzlePosition[] = [[0, 0.09, 0.4]]): MuzzleFlash {
  const row = MUZZLE_LOOKS[toWeaponId(id)];
  const look = { ...row };
  for (const key of Object.keys(SIZE_FACTORS) as (keyof typeof SIZE_FACTORS)[]) {
    const size = row[key];
    if (size) look[key] = size * SIZE_FACTORS[key];
  }
  const group = new Group();
  group.name = "muzzleFx";
  const barrels = muzzles.map((position) => {
    const holder = new Group();
    holder.position.set(...position);
    const parts = barrelParts(look);
    holder.add(...parts.map(({ node }): Object3D => node));
    group.add(holder);
    return { holder, parts };
  });
  const set = (progress: number, barrel = -1) => {
    for (const [i, { holder, parts }] of barrels.entries()) {
      holder.visible = progress < 1 && (barrel < 0 || barrel === i);
      if (holder.visible) for (const part of parts) animate(part, progress);
    }
  };
  set(1);
  return { group, set, look };
}

const builder = { build, looks: MUZZLE_LOOKS };

declare module "../../core/services" {
  interface Services {
    VirizaMuzzleFxFactory: () => typeof builder;
  }
}

publish("VirizaMuzzleFxFactory", () => builder);
