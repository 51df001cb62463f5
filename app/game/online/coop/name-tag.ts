/** The name and hull bar over a teammate's ship. They are one canvas texture, redrawn when either changes. */
import { CanvasTexture, Sprite, SpriteMaterial } from "three";
import { cssColour } from "../../core/browser/css-colour";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { stage } from "../../core/state/stage";
import { fadeOverShip } from "../../engine/effects/ship-fade";

/** Enough for the longest name and why the ship doesn't move. */
const WIDTH = 512;
const HEIGHT = 64;
/** Its height on the screen, in CSS pixels. It is the same at any distance and screen size. */
const SCREEN_HEIGHT = 34;
const BACKGROUND = "rgb(3 10 20 / 0.72)";
const BAR = { width: 110, height: 8, y: 52 };

export function hullColor(percent: number): string {
  return percent > 50 ? "#34d399" : percent > 25 ? "#ffd166" : "#ff4d4d";
}

export class NameTag {
  readonly #canvas = Object.assign(document.createElement("canvas"), { width: WIDTH, height: HEIGHT });
  readonly #texture = new CanvasTexture(this.#canvas);
  readonly sprite = new Sprite(
    fadeOverShip(
      new SpriteMaterial({ map: this.#texture, sizeAttenuation: false, depthTest: false, depthWrite: false }),
    ),
  );
  #drawn = "";

  constructor() {
    this.sprite.center.set(0.5, 0);
    this.sprite.renderOrder = DRAW_ORDER.name;
  }

  /** Places the tag at this height over the deck. Call it in each frame, because its size depends on the camera. */
  place(height: number): void {
    const zoom = stage.camera.projectionMatrix.elements[5] as number;
    const scale = (2 * SCREEN_HEIGHT) / (window.innerHeight * zoom);
    this.sprite.scale.set((scale * WIDTH) / HEIGHT, scale, 1);
    this.sprite.position.y = height;
  }

  update(name: string, hullPercent: number, color: number): void {
    const hull = Math.min(100, Math.max(0, Math.round(hullPercent)));
    const content = `${hull} ${color} ${name}`;
    if (content === this.#drawn) return;
    this.#drawn = content;
    const context = this.#canvas.getContext("2d") as CanvasRenderingContext2D;
    context.clearRect(0, 0, WIDTH, HEIGHT);
    context.font = "600 26px Tektur, system-ui, sans-serif";
    context.textAlign = "center";
    context.textBaseline = "middle";
    const width = Math.min(WIDTH - 6, context.measureText(name).width + 30);
    context.fillStyle = BACKGROUND;
    context.beginPath();
    context.roundRect((WIDTH - width) / 2, 8, width, 40, 10);
    context.rect((WIDTH - BAR.width) / 2, BAR.y, BAR.width, BAR.height);
    context.fill();
    context.fillStyle = cssColour(color);
    context.fillText(name, WIDTH / 2, 29, WIDTH - 24);
    context.fillStyle = hullColor(hull);
    context.fillRect((WIDTH - BAR.width) / 2 + 1, BAR.y + 1, ((BAR.width - 2) * hull) / 100, BAR.height - 2);
    this.#texture.needsUpdate = true;
  }

  dispose(): void {
    this.#texture.dispose();
  }
}
