/**
 * The painted sky in its final colours, for low quality. It is rendered once for each sky, so that the largest thing on
 * the screen needs no tone mapping in every frame.
 */
import {
  Mesh,
  MeshBasicMaterial,
  OrthographicCamera,
  PlaneGeometry,
  SRGBColorSpace,
  type Texture,
  WebGLRenderTarget,
} from "three";
import { stage } from "../../core/state/stage";
import { convertPaint } from "./canvas-textures";

const target = new WebGLRenderTarget(1, 1, { depthBuffer: false });
// Materials then render the same colours as for the canvas.
Object.assign(target, { isXRRenderTarget: true });
target.texture.colorSpace = SRGBColorSpace;
target.texture.internalFormat = "RGBA8";

const material = new MeshBasicMaterial();
material.onBeforeCompile = convertPaint;
const painting = new Mesh(new PlaneGeometry(2, 2), material);
const camera = new OrthographicCamera(-1, 1, 1, -1, 0, 1);

export const skyPicture = { value: target.texture };

/** Shows this painting of the sky from now on. */
export function updateSkyPicture(map: Texture): void {
  if (material.map === map) return;
  material.map = map;
  target.setSize(map.width, map.height);
  stage.renderer.setRenderTarget(target);
  stage.renderer.render(painting, camera);
  stage.renderer.setRenderTarget(null);
}

/** Renders it again with the next frame, after the WebGL context was lost. */
export function resetSkyPicture(): void {
  material.map = null;
}
