/**
 * Three fields of point stars around the carrier: a near and a far one that never change, and one in the sector's
 * colours. Most stars are below the deck, where the camera looks.
 */
import { BufferGeometry, Color, Float32BufferAttribute, Points, PointsMaterial } from "three";
import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { stage } from "../../core/state/stage";
import { LEVELS, type SectorRow } from "../../core/tables";
import { random, randomBetween, randomOf } from "../../core/values/random";
import { createFrameScale } from "./frame-scale";
import { getQualityNumber } from "./quality";

interface StarField {
  count: number;
  /** Minimum and maximum distance from the carrier's vertical axis. */
  radius: readonly [number, number];
  /** Minimum and maximum distance above or below the deck. */
  height: readonly [number, number];
  /** Sets a star's colour. */
  paint: (color: Color, number: number) => void;
  size: number;
  opacity: number;
}

/** Fraction of the stars below the deck. */
const BELOW = 0.72;

function createStarField({ count, radius, height, paint, size, opacity }: StarField): Points {
  const positions = new Float32Array(count * 3);
  const colors = new Float32Array(count * 3);
  const color = new Color();
  for (let i = 0; i < count; i++) {
    const distance = randomBetween(...radius);
    const angle = randomBetween(0, Math.PI * 2);
    const y = randomBetween(...height) * (random() < BELOW ? -1 : 1);
    positions.set([Math.cos(angle) * distance, y, Math.sin(angle) * distance], i * 3);
    paint(color, i);
    color.toArray(colors, i * 3);
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(positions, 3));
  geometry.setAttribute("color", new Float32BufferAttribute(colors, 3));
  const options = { size, opacity, vertexColors: true, transparent: true, depthWrite: false, fog: false };
  return new Points(geometry, new PointsMaterial(options));
}

const NEAR_COLORS = [0xe8f4ff, 0xa8d9ff, 0xffd7a1, 0xc5bdff];
const FAR_COLORS = [0x8db7ff, 0xb9d8ff, 0xffdfbd];
/** Base colour of the stars in the sector's colours. */
const SECTOR_STAR_COLOR = 0xdff6ff;

/** Adds the two permanent star fields. simulation-step.ts rotates them. */
export function addStarField(): void {
  const count = ops.getQualityPreset().starCount;
  stage.starField = createStarField({
    count,
    radius: [22, 95],
    height: [6, 55],
    paint: (color) => color.setHex(randomOf(NEAR_COLORS)).multiplyScalar(randomBetween(0.72, 1.12)),
    size: 0.11,
    opacity: 0.9,
  });
  stage.starFieldFar = createStarField({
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

/** Colours the third star field for a sector; the first call creates it. */
export function addVisualBackdrops(index: number): void {
  stage.visualBackdrops ??= addSectorStars();
  const { ring, accent } = (LEVELS[index] ?? LEVELS[0]) as SectorRow;
  const [ringTint, accentTint, color] = [new Color(ring), new Color(accent), new Color()];
  const colors = stage.visualBackdrops.geometry.getAttribute("color");
  for (let i = 0; i < colors.count; i++) {
    // One star in three is tinted with the ring colour, the others with the accent colour, each to a different degree.
    color.setHex(SECTOR_STAR_COLOR).lerp(i % 3 ? accentTint : ringTint, 0.05 + 0.37 * ((0.618 * i) % 1));
    colors.setXYZ(i, color.r, color.g, color.b);
  }
  colors.needsUpdate = true;
}

function addSectorStars(): Points {
  const field = createStarField({
    count: getQualityNumber(260, 560, 980),
    radius: [70, 230],
    height: [12, 96],
    paint: (color) => color.setHex(SECTOR_STAR_COLOR),
    size: getQualityNumber(0.13, 0.16, 0.16),
    opacity: 0.88,
  });
  field.name = "cinematicDeepSpaceBackdrop";
  field.geometry.translate(0, 0, -28);
  stage.scene.add(field);
  return field;
}

const frameScale = createFrameScale();

/** Rotates the third star field. */
export function updateVisualBackdrops(now: number): void {
  if (stage.visualBackdrops) stage.visualBackdrops.rotation.y += 0.000035 * frameScale(now);
}

exposeToConsole({ addVisualBackdrops, updateVisualBackdrops });
