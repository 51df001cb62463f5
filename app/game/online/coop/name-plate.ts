/** A teammate's name and hull, over the ship: one picture that is painted anew when either changes. */
import { CanvasTexture, Sprite, SpriteMaterial } from "three";
import { cssColour } from "../../core/browser/css-colour";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { stage } from "../../core/state/stage";
import { givingWay } from "../../engine/effects/clear-view";

const WIDTH = 256;
const HEIGHT = 64;
/** Its height on the screen, in CSS pixels: names are read as well on a phone as on a desk. */
const SEEN_HEIGHT = 34;
const PLATE = "rgb(3 10 20 / 0.72)";
const BAR = { width: 110, height: 8, y: 52 };

/** Of a hull that is left by so many percent. */
export function hullColor(percent: number): string {
  return percent > 50 ? "#34d399" : percent > 25 ? "#ffd166" : "#ff4d4d";
}

export class NamePlate {
  readonly #canvas = Object.assign(document.createElement("canvas"), { width: WIDTH, height: HEIGHT });
  readonly #texture = new CanvasTexture(this.#canvas);
  readonly sprite = new Sprite(
    givingWay(new SpriteMaterial({ map: this.#texture, sizeAttenuation: false, depthTest: false, depthWrite: false })),
  );
  #painted = "";

  constructor() {
    this.sprite.center.set(0.5, 0);
    this.sprite.renderOrder = DRAW_ORDER.name;
  }

  /** Stands so high over the ship's place. */
  hover(height: number): void {
    const lens = stage.camera.projectionMatrix.elements[5] as number;
    const share = (2 * SEEN_HEIGHT) / (window.innerHeight * lens);
    this.sprite.scale.set((share * WIDTH) / HEIGHT, share, 1);
    this.sprite.position.y = height;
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
    pen.fillStyle = cssColour(color);
    pen.fillText(name, WIDTH / 2, 29, 232);
    pen.fillStyle = hullColor(hull);
    pen.fillRect((WIDTH - BAR.width) / 2 + 1, BAR.y + 1, ((BAR.width - 2) * hull) / 100, BAR.height - 2);
    this.#texture.needsUpdate = true;
  }

  dispose(): void {
    this.#texture.dispose();
  }
}
