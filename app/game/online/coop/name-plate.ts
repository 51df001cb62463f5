/** A teammate's name and hull, over the ship: one picture that is painted anew when either changes. */
import { CanvasTexture, Sprite, SpriteMaterial } from "three";
import { DRAW_ORDER } from "../../core/draw-order";
import { givingWay } from "../../effects/clear-view";

const WIDTH = 256;
const HEIGHT = 64;
/** Its size in the scene. */
const SIZE = [4.2, 1.05] as const;
const PLATE = "rgb(3 10 20 / 0.72)";
const BAR = { width: 110, height: 8, y: 52 };

/** Of a hull that is left by so many percent. */
export function hullColor(percent: number): string {
  return percent > 50 ? "#34d399" : percent > 25 ? "#ffd166" : "#ff4d4d";
}

export const cssColor = (color: number) => `#${color.toString(16).padStart(6, "0")}`;

export class NamePlate {
  readonly #canvas = Object.assign(document.createElement("canvas"), { width: WIDTH, height: HEIGHT });
  readonly #texture = new CanvasTexture(this.#canvas);
  readonly sprite = new Sprite(
    givingWay(new SpriteMaterial({ map: this.#texture, depthTest: false, depthWrite: false })),
  );
  #painted = "";

  constructor() {
    this.sprite.scale.set(...SIZE, 1);
    this.sprite.renderOrder = DRAW_ORDER.name;
  }

  write(name: string, percent: number, color: number): void {
    const hull = Math.min(100, Math.max(0, Math.round(percent)));
    const wanted = `${hull} ${color} ${name}`;
    if (wanted === this.#painted) return;
    this.#painted = wanted;
    const pen = this.#canvas.getContext("2d") as CanvasRenderingContext2D;
    pen.clearRect(0, 0, WIDTH, HEIGHT);
    pen.font = "600 26px Tektur, system-ui, sans-serif";
    pen.textAlign = "center";
    pen.textBaseline = "middle";
    const width = Math.min(250, pen.measureText(name).width + 30);
    pen.fillStyle = PLATE;
    pen.beginPath();
    pen.roundRect((WIDTH - width) / 2, 8, width, 40, 10);
    pen.rect((WIDTH - BAR.width) / 2, BAR.y, BAR.width, BAR.height);
    pen.fill();
    pen.fillStyle = cssColor(color);
    pen.fillText(name, WIDTH / 2, 29, 232);
    pen.fillStyle = hullColor(hull);
    pen.fillRect((WIDTH - BAR.width) / 2 + 1, BAR.y + 1, ((BAR.width - 2) * hull) / 100, BAR.height - 2);
    this.#texture.needsUpdate = true;
  }

  dispose(): void {
    this.#texture.dispose();
  }
}
