/**
 * Floating damage numbers. They have the same screen size at any camera distance. Where two would overlap, the older
 * one disappears; critical ones are stacked. Sprites and textures are pooled.
 */

import {
  CanvasTexture,
  LinearFilter,
  MathUtils,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
  Vector3,
  type Vector3Like,
} from "three";
import { getViewportSize } from "../../core/browser/runtime-profile";
import { define } from "../../core/operations";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { gameplay, isColorblind } from "../../core/state/settings";
import { stage } from "../../core/state/stage";
import { randomBetween } from "../../core/values/random";
import { coversName, coversShip, createArea, type LabelArea, overlap, placeArea, popArea } from "./label-areas";
import { fadeOverShip } from "./ship-fade";

declare module "../../core/operations" {
  interface Operations {
    /** Shows a damage number that rises from the target. */
    spawnFloatingDamageText(position: Vector3Like, amount: number, critical?: boolean, color?: number): void;
  }
}

const ORANGE = "#ff7a1a";
/** For colourblind players, to whom orange means danger. */
const WHITE = "#ffffff";
/** No ordinary number is added while this many numbers are visible. Critical hits always show. */
const MAX_ORDINARY = 16;
/** A number that would cover others is moved up by this much, in units, until it has space. */
const MOVE_UP = 0.45;
const MAX_MOVES = 14;
const MAX_LABELS = 80;
const LABEL_ASPECT = 256 / 96;
/** Height of the digits as a fraction of the label's. */
const TEXT_HEIGHT = 0.34;

interface Look {
  font: string;
  outline: number;
  blur: number;
  /** Width of a character as a fraction of the label's. */
  character: number;
  /** Height as a fraction of the screen's. */
  height: number;
  /** Minimum height in CSS pixels. */
  minPixels: number;
  /** Relative growth per step. */
  growth: number;
  rise: number;
  life: number;
}

const ORDINARY: Look = {
  font: "bold 34px Arial",
  outline: 7,
  blur: 10,
  character: 0.08,
  height: 0.046,
  minPixels: 34,
  growth: 0.0056,
  rise: 0.045,
  life: 32,
};
const CRITICAL: Look = {
  font: "bold 42px Arial",
  outline: 9,
  blur: 14,
  character: 0.1,
  height: 0.05,
  minPixels: 38,
  growth: 0.0053,
  rise: 0.058,
  life: 42,
};

interface DamageNumber {
  sprite: Sprite;
  look: Look;
  characters: number;
  life: number;
  velocity: Vector3;
  area: LabelArea;
}

/** The first `liveCount` numbers are live; the rest are kept for reuse. */
const numbers: DamageNumber[] = [];
let liveCount = 0;

/** Label textures by colour and text, least recently used first. */
const labels = new Map<string, CanvasTexture>();

function labelTexture(text: string, look: Look): CanvasTexture {
  const color = isColorblind() ? WHITE : ORANGE;
  const key = color + text;
  const texture = labels.get(key) ?? createLabel(text, color, look);
  labels.delete(key);
  labels.set(key, texture);
  if (labels.size > MAX_LABELS) {
    const [oldest, unused] = labels.entries().next().value as [string, CanvasTexture];
    labels.delete(oldest);
    unused.dispose();
  }
  return texture;
}

function createLabel(text: string, color: string, { font, outline, blur }: Look): CanvasTexture {
  const canvas = document.createElement("canvas");
  canvas.width = 256;
  canvas.height = 96;
  const pen = canvas.getContext("2d") as CanvasRenderingContext2D;
  pen.font = font;
  pen.textAlign = "center";
  pen.textBaseline = "middle";
  pen.lineJoin = "round";
  pen.lineWidth = outline;
  pen.strokeStyle = "rgba(45, 12, 0, 0.95)";
  pen.shadowColor = color;
  pen.shadowBlur = blur;
  pen.strokeText(text, 128, 48);
  pen.fillStyle = color;
  pen.fillText(text, 128, 48);
  const texture = new CanvasTexture(canvas);
  texture.colorSpace = SRGBColorSpace;
  texture.generateMipmaps = false;
  texture.minFilter = LinearFilter;
  texture.userData.keepAlive = true;
  return texture;
}

/** A label without its texture. */
function createSprite(): Sprite {
  const sprite = new Sprite(
    fadeOverShip(
      new SpriteMaterial({ transparent: true, sizeAttenuation: false, depthTest: false, depthWrite: false }),
    ),
  );
  sprite.renderOrder = DRAW_ORDER.damage;
  return sprite;
}

/** For compiling the shader before the first hit. */
export function createExampleNumber(): Sprite {
  const sprite = createSprite();
  sprite.material.map = labelTexture("1", ORDINARY);
  return sprite;
}

function createNumber(): DamageNumber {
  const sprite = createSprite();
  stage.scene.add(sprite);
  return { sprite, look: ORDINARY, characters: 0, life: 0, velocity: new Vector3(), area: createArea() };
}

define("spawnFloatingDamageText", (position, amount, critical = false) => {
  if (!gameplay.damageNumbers || !stage.scene || (!critical && liveCount >= MAX_ORDINARY)) return;
  const look = critical ? CRITICAL : ORDINARY;
  const number = numbers[liveCount] ?? createNumber();
  numbers[liveCount] = number;
  liveCount += 1;
  number.look = look;
  number.life = look.life;
  number.velocity.set(randomBetween(-0.012, 0.012), look.rise, randomBetween(-0.012, 0.012));
  const { sprite } = number;
  const value = Math.max(1, Math.round(amount) || 0);
  const text = critical ? `CRIT ${value}` : String(value);
  number.characters = text.length;
  sprite.material.map = labelTexture(text, look);
  sprite.material.opacity = 1;
  const heightRatio = Math.max(look.height, look.minPixels / getViewportSize().height);
  const height = heightRatio * 2 * Math.tan(MathUtils.degToRad(stage.camera.fov / 2));
  sprite.scale.set(height * LABEL_ASPECT, height, 1);
  sprite.position.set(
    position.x + randomBetween(-0.12, 0.12),
    position.y + randomBetween(0.95, 1.23),
    position.z + randomBetween(-0.12, 0.12),
  );
  sprite.visible = true;
  measure(number);
  for (let moves = 0; moves < MAX_MOVES && !hasSpace(number); moves++) {
    sprite.position.y += MOVE_UP;
    measure(number);
  }
  removeCovered();
});

/** Finds the area of the text on the screen. Its size doesn't depend on the distance. */
function measure({ sprite, look, characters, area }: DamageNumber): void {
  const { position, scale } = sprite;
  const { elements } = stage.camera.projectionMatrix;
  placeArea(area, position, 0, 0);
  area.width = (scale.x * characters * look.character * (elements[0] as number)) / 2;
  area.height = (scale.y * TEXT_HEIGHT * (elements[5] as number)) / 2;
}

/** Whether the number lies on a ship or on a text that is more important. */
const isInTheWay = ({ area }: DamageNumber) => coversShip(area) || coversName(area) || overlap(area, popArea);

/** No number appears where it would be in the way, and no critical one on another. */
function hasSpace(number: DamageNumber): boolean {
  if (isInTheWay(number)) return false;
  if (number.look === ORDINARY) return true;
  for (let i = 0; i < liveCount; i++) {
    const other = numbers[i] as DamageNumber;
    if (other !== number && other.look === CRITICAL && overlap(other.area, number.area)) return false;
  }
  return true;
}

/** Whether another number that is critical or newer lies there. */
function isCovered(index: number): boolean {
  const { life, area } = numbers[index] as DamageNumber;
  for (let i = 0; i < liveCount; i++) {
    const other = numbers[i] as DamageNumber;
    const isMoreImportant = other.look === CRITICAL || other.life > life || (other.life === life && i > index);
    if (i !== index && isMoreImportant && overlap(other.area, area)) return true;
  }
  return false;
}

/** Removes every number that is in the way, and ordinary ones that would cover a more important number. */
function removeCovered(): void {
  for (let i = liveCount - 1; i >= 0; i--) {
    const number = numbers[i] as DamageNumber;
    if (isInTheWay(number) || (number.look === ORDINARY && isCovered(i))) endNumber(i);
  }
}

/** Moves and fades all damage numbers by one simulation step. */
export function stepDamageNumbers(): void {
  for (let i = liveCount - 1; i >= 0; i--) {
    const { sprite, look, velocity } = numbers[i] as DamageNumber;
    const life = --(numbers[i] as DamageNumber).life;
    if (life <= 0) {
      endNumber(i);
      continue;
    }
    sprite.position.add(velocity);
    sprite.scale.multiplyScalar(1 + look.growth);
    sprite.material.opacity = life / look.life;
    measure(numbers[i] as DamageNumber);
  }
  removeCovered();
}

function endNumber(index: number): void {
  const number = numbers[index] as DamageNumber;
  number.sprite.visible = false;
  liveCount -= 1;
  numbers[index] = numbers[liveCount] as DamageNumber;
  numbers[liveCount] = number;
}

export function clearDamageNumbers(): void {
  while (liveCount > 0) endNumber(liveCount - 1);
}
