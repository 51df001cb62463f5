/**
 * Antialiasing that can be turned off at any time. A canvas keeps the antialiasing that it was created with, so a machine
 * that is dropped to low quality would pay for it until the page is reloaded. Therefore the canvas has none, and the
 * scene is rendered into a multisampled buffer first.
 */
import { Light, type Object3D, SRGBColorSpace, Vector2, WebGLRenderTarget } from "three";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

const SAMPLES = 4;

let buffer: WebGLRenderTarget | null = null;
const size = new Vector2();

/** The buffer at the canvas's current size. */
function fittingBuffer(): WebGLRenderTarget {
  stage.renderer.getDrawingBufferSize(size);
  if (buffer?.width === size.x && buffer.height === size.y) return buffer;
  disposeBuffer();
  buffer = new WebGLRenderTarget(size.x, size.y, { samples: SAMPLES, resolveDepthBuffer: false });
  // Materials then render the same colours as for the canvas, and with the same shaders.
  Object.assign(buffer, { isXRRenderTarget: true });
  buffer.texture.colorSpace = SRGBColorSpace;
  buffer.texture.internalFormat = "RGBA8";
  stage.renderer.initRenderTarget(buffer); // while it has its samples, or it could never use them
  return buffer;
}

function disposeBuffer(): void {
  buffer?.dispose();
  buffer = null;
}

/** Copies memory, which costs much less than drawing the picture if there is no graphics card. */
function copyToCanvas(target: WebGLRenderTarget): void {
  const { renderer } = stage;
  const gl = renderer.getContext() as WebGL2RenderingContext;
  const { __webglFramebuffer: source } = renderer.properties.get(target) as { __webglFramebuffer: WebGLFramebuffer };
  const { width, height } = target;
  renderer.setRenderTarget(null);
  gl.bindFramebuffer(gl.READ_FRAMEBUFFER, source);
  gl.blitFramebuffer(0, 0, width, height, 0, 0, width, height, gl.COLOR_BUFFER_BIT, gl.NEAREST);
  gl.bindFramebuffer(gl.READ_FRAMEBUFFER, null);
}

/** Renders with this many samples per pixel from now on; 0 turns multisampling off. */
function startRendering(target: WebGLRenderTarget, samples: number): void {
  target.samples = samples;
  stage.renderer.setRenderTarget(target);
}

/**
 * Without multisampling, the graphics driver has to compile every shader once more. To keep a fight smooth, it gets one
 * object per frame to draw that way, and only then does the picture change.
 */
const LAYER = 30;
/** The objects that are left. Null while the game uses multisampling. */
let waiting: Object3D[] | null = null;

function prepareNextObject(target: WebGLRenderTarget, objects: Object3D[]): void {
  const { renderer, scene, camera } = stage;
  const next = objects.pop();
  const { mask } = camera.layers;
  camera.layers.set(LAYER);
  next?.layers.enable(LAYER);
  startRendering(target, 0);
  renderer.render(scene, camera);
  next?.layers.disable(LAYER);
  camera.layers.mask = mask;
}

/** One visible object for each material. */
function findExamples(): Object3D[] {
  const examples = new Map<unknown, Object3D>();
  const { layers } = stage.camera;
  stage.scene.traverseVisible((node) => {
    if (node instanceof Light) node.layers.enable(LAYER);
    else if ("material" in node && node.layers.test(layers)) examples.set(node.material, node);
  });
  return [...examples.values()];
}

wrap("drawScene", "antialiasing", (next) => (now) => {
  const isWanted = ops.getQualityPreset().antialias;
  if (!isWanted && !(buffer && run.gameRunning)) {
    disposeBuffer();
    return next(now);
  }
  const target = fittingBuffer();
  waiting = isWanted ? null : (waiting ?? findExamples());
  if (waiting?.length) prepareNextObject(target, waiting);
  startRendering(target, waiting?.length === 0 ? 0 : SAMPLES);
  next(now);
  copyToCanvas(target);
});
