/**
 * Antialiasing that can be turned off at any time. A canvas keeps the antialiasing that it was created with, so a machine
 * that is dropped to low quality would pay for it until the page is reloaded. Therefore the canvas has none, and the
 * scene is rendered into a multisampled buffer first.
 */
import { Light, type Material, type Object3D, SRGBColorSpace, Vector2, WebGLRenderTarget } from "three";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

const SAMPLES = 4;

let buffer: WebGLRenderTarget | null = null;
const size = new Vector2();
const pixel = new Uint8Array(4);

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
 * Without multisampling, the graphics driver has to compile every shader once more. To keep a fight smooth, every other
 * frame only draws one object that way, while the canvas keeps its picture. The picture changes once all are ready.
 */
const LAYER = 30;
/** What the driver has compiled without multisampling. */
const compiled = new Set<string>();
let isPreparing = false;
let isReady = false;

/** Objects with the same key share what the driver compiles. */
function driverKey(material: Material): string {
  const { currentProgram } = stage.renderer.properties.get(material) as { currentProgram?: { id: number } };
  const { blending, premultipliedAlpha, transparent, side, depthTest, depthWrite } = material;
  return [currentProgram?.id, blending, premultipliedAlpha, transparent, side, depthTest, depthWrite].join();
}

/** Draws one more object without multisampling. Returns false if none is left. */
function prepareNextObject(target: WebGLRenderTarget): boolean {
  const { renderer, scene, camera } = stage;
  let next: Object3D | undefined;
  scene.traverseVisible((node) => {
    if (node instanceof Light) node.layers.enable(LAYER);
    else if (!next && "material" in node && node.layers.test(camera.layers)) {
      const key = driverKey(node.material as Material);
      if (!compiled.has(key)) next = node;
      compiled.add(key);
    }
  });
  if (!next) return false;
  const { mask } = camera.layers;
  const { autoUpdate } = renderer.shadowMap;
  camera.layers.set(LAYER);
  next.layers.enable(LAYER);
  target.scissor.set(0, 0, 1, 1); // compiles everything, but fills no pixels
  target.scissorTest = true;
  startRendering(target, 0);
  renderer.shadowMap.autoUpdate = false;
  renderer.render(scene, camera);
  // Waits until the shader is compiled. Otherwise the browser's software renderer compiles many others again with one of
  // the next pictures, which then takes half a second.
  const gl = renderer.getContext();
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
  renderer.shadowMap.autoUpdate = autoUpdate;
  target.scissorTest = false;
  next.layers.disable(LAYER);
  camera.layers.mask = mask;
  return true;
}

wrap("drawScene", "antialiasing", (next) => (now) => {
  const isWanted = ops.getQualityPreset().antialias;
  if (!isWanted && !(buffer && run.gameRunning)) {
    disposeBuffer();
    return next(now);
  }
  const previous = buffer;
  const target = fittingBuffer();
  isReady &&= !isWanted;
  // A canvas with a new size has lost its picture.
  isPreparing = !isWanted && !isReady && !isPreparing && target === previous;
  if (isPreparing) {
    if (prepareNextObject(target)) return;
    isReady = true;
  }
  startRendering(target, isReady ? 0 : SAMPLES);
  next(now);
  copyToCanvas(target);
});
