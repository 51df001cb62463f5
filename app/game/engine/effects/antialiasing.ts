/**
 * Antialiasing that can be turned off at any time. A canvas keeps the antialiasing that it was created with, so a machine
 * that is dropped to low quality would pay for it until the page is reloaded. Therefore the canvas has none, and the
 * scene is rendered into a multisampled buffer first.
 */
import { type Material, SRGBColorSpace, Vector2, WebGLRenderTarget } from "three";
import { usesSoftwareRendering } from "../../core/browser/software-rendering";
import { requestCanvasResize } from "../../core/browser/viewport";
import { isPlaying } from "../../core/loop/run-clock";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { isDropLikely } from "./effects-level";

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
 * Without multisampling, the graphics driver has to compile every shader once more, which takes almost a second if there
 * is no graphics card. To keep a fight smooth, most of that happens before the quality drops: some frames also draw new
 * objects that way for this long (and finish the last one).
 */
const PREPARING_MS = 25;
/**
 * If some are still missing after the drop, every other frame only prepares them, while the canvas keeps its picture.
 * Meanwhile the scene is rendered at this fraction of the resolution, which makes up for the price of multisampling.
 */
const PREPARING_SCALE = 0.6;
/** What the driver has compiled without multisampling. */
const compiled = new Set<string>();
let isPreparing = false;
let isReady = false;

/** In menus and pauses, shaders are prepared every so many frames. */
const IDLE_FRAMES = 4;
let idleFrames = 0;

/** Whether to prepare shaders while multisampling is still on. In a fight, only if it is too slow anyway. */
function isPreparationDue(): boolean {
  if (!usesSoftwareRendering()) return false;
  if (isPlaying()) return isDropLikely();
  idleFrames += 1;
  return idleFrames % IDLE_FRAMES === 0;
}

/** Objects with the same key share what the driver compiles. */
function driverKey(material: Material): string {
  const { currentProgram } = stage.renderer.properties.get(material) as { currentProgram?: { id: number } };
  const { blending, premultipliedAlpha, transparent, side, depthTest, depthWrite } = material;
  return [currentProgram?.id, blending, premultipliedAlpha, transparent, side, depthTest, depthWrite].join();
}

function waitForGpu(): void {
  const gl = stage.renderer.getContext();
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
}

/** Draws objects that have not been drawn without multisampling yet, as time allows. Returns false if there are none. */
function prepareObjects(target: WebGLRenderTarget): boolean {
  const { renderer, scene, camera } = stage;
  const { shadowMap, renderBufferDirect: draw } = renderer;
  const { autoUpdate } = shadowMap;
  let start = 0;
  renderer.renderBufferDirect = (...args) => {
    const key = driverKey(args[3]);
    if (compiled.has(key) || (start && performance.now() - start > PREPARING_MS)) return;
    start ||= performance.now();
    draw(...args);
    waitForGpu(); // until the shader is compiled
    compiled.add(key);
  };
  target.scissor.set(0, 0, 1, 1); // compiles everything, but fills no pixels
  target.scissorTest = true;
  startRendering(target, 0);
  shadowMap.autoUpdate = false; // shadows are drawn in the same way with and without multisampling
  renderer.render(scene, camera);
  shadowMap.autoUpdate = autoUpdate;
  target.scissorTest = false;
  renderer.renderBufferDirect = draw;
  return start > 0;
}

/** Whether the scene is still multisampled only because the shaders aren't ready. */
const isWaiting = () => buffer !== null && !isReady && run.gameRunning && !ops.getQualityPreset().antialias;

wrap("getRenderPixelRatio", "antialiasing", (next) => () => next() * (isWaiting() ? PREPARING_SCALE : 1));

wrap("drawScene", "antialiasing", (next) => (now) => {
  const isWanted = ops.getQualityPreset().antialias;
  if (!isWanted && !(buffer && run.gameRunning)) {
    if (buffer) requestCanvasResize(); // a run can end while the resolution is still lower
    disposeBuffer();
    return next(now);
  }
  const previous = buffer;
  const target = fittingBuffer();
  // A canvas with a new size has lost its picture.
  isPreparing = !isWanted && !isReady && !isPreparing && target === previous;
  if (isPreparing) {
    if (prepareObjects(target)) return;
    isReady = true;
    requestCanvasResize();
  }
  startRendering(target, isReady && !isWanted ? 0 : SAMPLES);
  next(now);
  copyToCanvas(target);
  if (!isWanted) return;
  isReady = false;
  if (!isPreparationDue()) return;
  waitForGpu(); // otherwise the first shader would also wait for the picture, and use up the time
  isReady = !prepareObjects(target);
});
