/**
 * Damage numbers that rise from what was hit. They keep their size on the screen,
 * however far the camera is. Sprites and labels are used again and again.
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
import { gameplay } from "../../core/state/settings";
import { stage } from "../../core/state/stage";
import { randomBetween } from "../../core/values/random";
import { givingWay } from "./clear-view";

declare module "../../core/operations" {
  interface Operations {
    /** A damage number that rises from what was hit. */
    spawnFloatingDamageText(position: Vector3Like, amount: number, critical?: boolean, color?: number): void;
  }
}

const ORANGE = "#ff7a1a";
/** Ordinary numbers at once; critical ones always show. */
const MAX_ORDINARY = 16;
/** How far apart two of them must stand to be read, sideways and upwards, in units. */
const BESIDE = 2;
const LINE = 0.9;
const MAX_LABELS = 80;
/** Width of a label by its height. */
const LABEL_SHAPE = 256 / 96;

interface Look {
  font: string;
  outline: number;
  blur: number;
  /** Height of the label as a share of the screen's, its least height in pixels, and its gain per step as a share. */
  height: number;
  leastPixels: number;
  growth: number;
  rise: number;
  life: number;
}

const ORDINARY: Look = {
  font: "bold 34px Arial",
  outline: 7,
  blur: 10,
  height: 0.046,
  leastPixels: 34,
  growth: 0.0056,
  rise: 0.045,
  life: 32,
};
const CRITICAL: Look = {
  font: "bold 42px Arial",
  outline: 9,
  blur: 14,
  height: 0.05,
  leastPixels: 38,
  growth: 0.0053,
  rise: 0.058,
  life: 42,
};

interface DamageNumber {
  sprite: Sprite;
  look: Look;
  life: number;
  velocity: Vector3;
}

/** The rising numbers; those that ended wait behind them. */
const numbers: DamageNumber[] = [];
let rising = 0;

/** Painted labels by their text, the most recent last. */
const labels = new Map<string, CanvasTexture>();

function labelTexture(value: number, look: Look): CanvasTexture {
  const text = look === CRITICAL ? `CRIT ${value}` : String(value);
  const texture = labels.get(text) ?? paintLabel(text, look);
  labels.delete(text);
  labels.set(text, texture);
  if (labels.size > MAX_LABELS) {
    const [oldest, unused] = labels.entries().next().value as [string, CanvasTexture];
    labels.delete(oldest);
    unused.dispose();
  }
  return texture;
}

function paintLabel(text: string, { font, outline, blur }: Look): CanvasTexture {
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
  pen.shadowColor = ORANGE;
  pen.shadowBlur = blur;
  pen.strokeText(text, 128, 48);
  pen.fillStyle = ORANGE;
  pen.fillText(text, 128, 48);
  const texture = new CanvasTexture(canvas);
  texture.colorSpace = SRGBColorSpace;
  texture.generateMipmaps = false;
  texture.minFilter = LinearFilter;
  texture.userData.keepAlive = true;
  return texture;
}

function makeNumber(): DamageNumber {
  const sprite = new Sprite(
    givingWay(new SpriteMaterial({ transparent: true, sizeAttenuation: false, depthTest: false, depthWrite: false })),
  );
  sprite.renderOrder = DRAW_ORDER.damage;
  stage.scene.add(sprite);
  return { sprite, look: ORDINARY, life: 0, velocity: new Vector3() };
}

define("spawnFloatingDamageText", (position, amount, critical = false) => {
  if (!gameplay.damageNumbers || !stage.scene || (!critical && rising >= MAX_ORDINARY)) return;
  const look = critical ? CRITICAL : ORDINARY;
  const number = numbers[rising] ?? makeNumber();
  numbers[rising] = number;
  rising += 1;
  number.look = look;
  number.life = look.life;
  number.velocity.set(randomBetween(-0.012, 0.012), look.rise, randomBetween(-0.012, 0.012));
  const { sprite } = number;
  sprite.material.map = labelTexture(Math.max(1, Math.round(amount) || 0), look);
  sprite.material.opacity = 1;
  const share = Math.max(look.height, look.leastPixels / getViewportSize().height);
  const height = share * 2 * Math.tan(MathUtils.degToRad(stage.camera.fov / 2));
  sprite.scale.set(height * LABEL_SHAPE, height, 1);
  sprite.position.set(
    position.x + randomBetween(-0.12, 0.12),
    position.y + randomBetween(0.95, 1.23),
    position.z + randomBetween(-0.12, 0.12),
  );
  if (look === CRITICAL) climbOver(number);
  sprite.visible = true;
});

/** Critical hits on one target stand over one another, not on one another. */
function climbOver(number: DamageNumber): void {
  const { position } = number.sprite;
  for (let i = 0; i < rising - 1; i++) {
    const { look, sprite } = numbers[i] as DamageNumber;
    const other = sprite.position;
    const isClose = Math.abs(other.x - position.x) < BESIDE && Math.abs(other.z - position.z) < BESIDE;
    if (look === CRITICAL && isClose && Math.abs(other.y - position.y) < LINE) position.y = other.y + LINE;
  }
}

/** One simulation step of all damage numbers. */
export function stepDamageNumbers(): void {
  for (let i = rising - 1; i >= 0; i--) {
    const { sprite, look, velocity } = numbers[i] as DamageNumber;
    const life = --(numbers[i] as DamageNumber).life;
    if (life <= 0) {
      endNumber(i);
      continue;
    }
    sprite.position.add(velocity);
    sprite.scale.multiplyScalar(1 + look.growth);
    sprite.material.opacity = life / look.life;
  }
}

function endNumber(place: number): void {
  const number = numbers[place] as DamageNumber;
  number.sprite.visible = false;
  rising -= 1;
  numbers[place] = numbers[rising] as DamageNumber;
  numbers[rising] = number;
}

export function clearDamageNumbers(): void {
  while (rising > 0) endNumber(rising - 1);
}
