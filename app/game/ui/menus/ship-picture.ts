/**
 * A still picture of the pilot's own ship with its paint, gun and upgrades, for all places without a turntable. It is
 * taken once after each change, with the turntable's scene.
 */
import { Box3, MathUtils, Mesh, type Object3D, PerspectiveCamera, Vector2, Vector3 } from "three";
import { tryShipTemplate } from "../../combat/ships/ship-template";
import { animateUpgrades } from "../../combat/ships/upgrade-parts";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { getHero } from "../../core/state/lookups";
import { stage } from "../../core/state/stage";
import type { HeroRow } from "../../core/tables";
import { createCanvas } from "../../engine/scene/canvas-textures";
import { isMenuShown } from "./screens";
import { isSameLook, lookOf, renderTo, studioWith } from "./ship-turntable";

/** Larger than on any page, because scaling it down smooths its edges. */
const [WIDTH, HEIGHT] = [1280, 800];
/** A look must have stayed the same for this time, because colours change many times while the pilot chooses one. */
const DELAY_MS = 400;

const picture = { look: [] as readonly unknown[], url: "" };
let latest: { look: readonly unknown[]; since: number } | undefined;

/** The picture of one of the pilot's ships. Only the ship that they fly is painted and armed. */
export function ownShipPicture(ship: HeroRow = getHero()): string {
  return ship === picture.look[0] ? picture.url : ship.previewSprite;
}

on("draw", (now) => {
  if (!isMenuShown()) return;
  const look = lookOf(getHero());
  if (isSameLook(look, picture.look)) return;
  if (!latest || !isSameLook(look, latest.look)) latest = { look, since: now };
  if (picture.url && now - latest.since < DELAY_MS) return;
  const url = takePicture(getHero());
  if (!url) return;
  Object.assign(picture, { look, url });
  ops.renderMenus();
});

/** Returns a data URL, or "" while the ship's model is loading. */
function takePicture(hero: HeroRow): string {
  const template = tryShipTemplate(hero.id);
  if (!template) return "";
  const { scene, holder, pad, ship } = studioWith(hero, template);
  // At this time the mast's lamp is dim. Its glow would be cut off at the top of the picture.
  if (ship) animateUpgrades(ship, 0.3);
  holder.rotation.set(0, 0, 0);
  holder.position.set(0, 0, 0);
  const camera = new PerspectiveCamera(20, WIDTH / HEIGHT, 0.1, 60);
  // The same side as in the pictures of unpainted ships.
  camera.position.setFromSphericalCoords(12, MathUtils.degToRad(60), MathUtils.degToRad(34));
  camera.lookAt(0, 0, 0);
  camera.updateMatrixWorld();
  fillPicture(camera, holder);

  // The screen may be smaller than the picture. This is undone before the frame is drawn.
  const { renderer } = stage;
  const size = renderer.getSize(new Vector2());
  const ratio = renderer.getPixelRatio();
  renderer.setDrawingBufferSize(WIDTH, HEIGHT, 1);
  const { canvas } = createCanvas(WIDTH, HEIGHT);
  pad.visible = false;
  renderTo(canvas, scene, camera);
  pad.visible = true;
  renderer.setDrawingBufferSize(size.x, size.y, ratio);
  return canvas.toDataURL("image/webp", 0.9);
}

/** Crops the camera's view to the model, with a margin for the engines' glow. */
function fillPicture(camera: PerspectiveCamera, model: Object3D): void {
  model.updateMatrixWorld();
  const bounds = new Box3();
  const point = new Vector3();
  model.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    for (let i = 0; i < part.geometry.attributes.position.count; i++) {
      bounds.expandByPoint(part.getVertexPosition(i, point).applyMatrix4(part.matrixWorld).project(camera));
    }
  });
  // Projected points are between -1 and 1.
  const { x, y } = bounds.getCenter(point);
  const part = (1.1 * Math.max(bounds.max.x - bounds.min.x, bounds.max.y - bounds.min.y)) / 2;
  const [left, top] = [(1 + x - part) / 2, (1 - y - part) / 2];
  camera.setViewOffset(WIDTH, HEIGHT, left * WIDTH, top * HEIGHT, part * WIDTH, part * HEIGHT);
}
