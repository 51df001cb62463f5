/**
 * Three clouds of stars as sharp points: a near and a far one for the life of
 * the page, and one in the sector's colours. Most of them stand below the
 * deck's level, since that is where the camera looks.
 */
import { BufferGeometry, Color, Float32BufferAttribute, Points, PointsMaterial } from "three";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { LEVELS, type SectorRow } from "../../core/tables";
import { random, randomBetween, randomOf } from "../../core/values/random";
import { frameScaleOf } from "./frame-scale";
import { getQualityNumber } from "./quality";

interface StarCloud {
  count: number;
  /** Distance from the carrier's axis, from and to. */
  radius: readonly [number, number];
  /** Distance from the deck's level, from and to. */
  height: readonly [number, number];
  /** Sets a star's colour. */
  paint: (color: Color, number: number) => void;
  size: number;
  opacity: number;
}

const BELOW = 0.72;

function starCloud({ count, radius, height, paint, size, opacity }: StarCloud): Points {
  const places = new Float32Array(count * 3);
  const colors = new Float32Array(count * 3);
  const color = new Color();
  for (let i = 0; i < count; i++) {
    const distance = randomBetween(...radius);
    const angle = randomBetween(0, Math.PI * 2);
    const level = randomBetween(...height) * (random() < BELOW ? -1 : 1);
    places.set([Math.cos(angle) * distance, level, Math.sin(angle) * distance], i * 3);
    paint(color, i);
    color.toArray(colors, i * 3);
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(places, 3));
  geometry.setAttribute("color", new Float32BufferAttribute(colors, 3));
  const look = { size, opacity, vertexColors: true, transparent: true, depthWrite: false, fog: false };
  return new Points(geometry, new PointsMaterial(look));
}

const NEAR_COLORS = [0xe8f4ff, 0xa8d9ff, 0xffd7a1, 0xc5bdff];
const FAR_COLORS = [0x8db7ff, 0xb9d8ff, 0xffdfbd];
/** Of the stars that take on the sector's colours. */
const STARLIGHT = 0xdff6ff;

/** The two clouds that stay; the frame loop turns them. */
export function addStarField(): void {
  const count = ops.getQualityPreset().starCount;
  stage.starField = starCloud({
    count,
    radius: [22, 95],
    height: [6, 55],
    paint: (color) => color.setHex(randomOf(NEAR_COLORS)).multiplyScalar(randomBetween(0.72, 1.12)),
    size: 0.11,
    opacity: 0.9,
  });
  stage.starFieldFar = starCloud({
    count: Math.max(80, Math.round(0.55 * count)),
    radius: [62, 125],
    height: [12, 78],
    paint: (color, i) => color.setHex(FAR_COLORS[i % 3] as number).multiplyScalar(randomBetween(0.56, 0.92)),
    size: 0.075,
    opacity: 0.42,
  });
  stage.starFieldFar.rotation.x = 0.035;
  stage.scene.add(stage.starField, stage.starFieldFar);
}

/** Gives the stars a sector's colours. */
export function addVisualBackdrops(index: number): void {
  stage.visualBackdrops ??= addSectorStars();
  const { ring, accent } = (LEVELS[index] ?? LEVELS[0]) as SectorRow;
  const [ringTint, accentTint, color] = [new Color(ring), new Color(accent), new Color()];
  const colors = stage.visualBackdrops.geometry.getAttribute("color");
  for (let i = 0; i < colors.count; i++) {
    // One star in three takes the ring's colour, and each its own share of it.
    color.setHex(STARLIGHT).lerp(i % 3 ? accentTint : ringTint, 0.05 + 0.37 * ((0.618 * i) % 1));
    colors.setXYZ(i, color.r, color.g, color.b);
  }
  colors.needsUpdate = true;
}

function addSectorStars(): Points {
  const cloud = starCloud({
    count: getQualityNumber(260, 560, 980),
    radius: [70, 230],
    height: [12, 96],
    paint: (color) => color.setHex(STARLIGHT),
    size: getQualityNumber(0.13, 0.16, 0.16),
    opacity: 0.88,
  });
  cloud.name = "cinematicDeepSpaceBackdrop";
  cloud.geometry.translate(0, 0, -28);
  stage.scene.add(cloud);
  return cloud;
}

const frameScale = frameScaleOf();

/** Moves the backdrops. */
export function updateVisualBackdrops(now: number): void {
  if (stage.visualBackdrops) stage.visualBackdrops.rotation.y += 0.000035 * frameScale(now);
}

exposeToConsole({ addVisualBackdrops, updateVisualBackdrops });
