/**
 * Bloom. Copies the finished frame from the screen, blurs its bright parts at a quarter of the resolution and adds them
 * on top. Everything else therefore looks the same with and without bloom. On slow machines it turns itself off for the
 * session.
 */
import {
  FramebufferTexture,
  LinearFilter,
  Mesh,
  OrthographicCamera,
  PlaneGeometry,
  Scene,
  type ShaderMaterial,
  Vector2,
  WebGLRenderTarget,
} from "three";
import { runtimeProfile } from "../../core/browser/runtime-profile";
import { usesSoftwareRendering } from "../../core/browser/software-rendering";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { stage } from "../../core/state/stage";
import type { QualityName } from "../../core/tables";
import { blurPass, brightPass, screenPass } from "./bloom-shaders";
import { frameRateMonitors, frameStatistics } from "./frame-budget";
import { BloomMonitor } from "./frame-rate-monitors";

interface BloomSettings {
  strength: number;
  /** Screen brightness above which things glow. */
  threshold: number;
}

const GENTLE: BloomSettings = { strength: 0.5, threshold: 0.66 };
const SETTINGS: Record<QualityName, BloomSettings | null> = {
  low: null,
  medium: GENTLE,
  high: { strength: 0.75, threshold: 0.58 },
  cinematic: GENTLE,
};

let disabledForSession = false;

/** Setting this flag on the window keeps bloom on even if it is slow. */
const isForced = () => Boolean((globalThis as { __virizaBloomForce?: boolean }).__virizaBloomForce);

/**
 * Returns null if bloom must not run. The window flag only overrides the check for software
 * rendering: a session that has bloom disabled, a phone below or above "high", and low quality
 * still get none.
 */
function currentSettings(): BloomSettings | null {
  const quality = ops.getGraphicsQuality();
  if (disabledForSession || (runtimeProfile.isMobile && quality !== "high")) return null;
  if (usesSoftwareRendering() && !isForced()) return null;
  return SETTINGS[quality];
}

/**
 * `bright`, `halfBlurred` and `blurred` have a quarter of the frame's width and height. They are
 * created and disposed together with `frame`, so comparing the frame's size is enough to tell
 * whether all of them fit.
 */
interface Buffers {
  frame: FramebufferTexture;
  bright: WebGLRenderTarget;
  halfBlurred: WebGLRenderTarget;
  blurred: WebGLRenderTarget;
}

let buffers: Buffers | null = null;
const size = new Vector2();

/** The buffers at the current screen size, recreated when the size changes. */
function fittingBuffers(): Buffers {
  stage.renderer.getDrawingBufferSize(size);
  const width = Math.max(1, size.x);
  const height = Math.max(1, size.y);
  if (buffers?.frame.width === width && buffers.frame.height === height) return buffers;
  disposeBuffers();
  const frame = new FramebufferTexture(width, height);
  frame.minFilter = frame.magFilter = LinearFilter;
  // The shift rounds down: 1920 by 1080 becomes 480 by 270. A side under 4 pixels would become 0,
  // hence the minimum of 1.
  const quarter = () =>
    new WebGLRenderTarget(Math.max(1, width >> 2), Math.max(1, height >> 2), { depthBuffer: false });
  buffers = { frame, bright: quarter(), halfBlurred: quarter(), blurred: quarter() };
  return buffers;
}

function disposeBuffers(): void {
  if (!buffers) return;
  const { frame, bright, halfBlurred, blurred } = buffers;
  for (const buffer of [frame, bright, halfBlurred, blurred]) buffer.dispose();
  buffers = null;
}

const quad = new Mesh(new PlaneGeometry(2, 2));
// The vertex shader ignores the camera, so culling by the camera's view would mean nothing here.
quad.frustumCulled = false;
const passScene = new Scene().add(quad);
const passCamera = new OrthographicCamera();

function renderPass({ material }: { material: ShaderMaterial }, target: WebGLRenderTarget | null): void {
  quad.material = material;
  stage.renderer.setRenderTarget(target);
  stage.renderer.render(passScene, passCamera);
}

/**
 * Blurs in one direction; `x` and `y` are the step in texels of `from`. The two targets must
 * differ, because a pass can't read the texture it is drawing into.
 */
function blur(from: WebGLRenderTarget, to: WebGLRenderTarget, x: number, y: number): void {
  blurPass.uniforms.image.value = from.texture;
  blurPass.uniforms.reach.value.set(x / from.width, y / from.height);
  renderPass(blurPass, to);
}

function addBloom({ frame, bright, halfBlurred, blurred }: Buffers, { strength, threshold }: BloomSettings): void {
  // Has to come before the passes, since the last one draws over the canvas and needs the finished
  // picture as its base.
  stage.renderer.copyFramebufferToTexture(frame);
  brightPass.uniforms.image.value = frame;
  brightPass.uniforms.texel.value.set(1 / frame.width, 1 / frame.height);
  brightPass.uniforms.threshold.value = threshold;
  renderPass(brightPass, bright);
  blur(bright, halfBlurred, 1, 0);
  blur(halfBlurred, blurred, 0, 1);
  // A second round with double the step widens the glow without more reads per pixel.
  // `halfBlurred` is only a stopover, and the result ends up in `blurred`.
  blur(blurred, halfBlurred, 2, 0);
  blur(halfBlurred, blurred, 0, 2);
  screenPass.uniforms.image.value = frame;
  screenPass.uniforms.glow.value = blurred.texture;
  screenPass.uniforms.strength.value = strength;
  renderPass(screenPass, null);
}

function disable(): void {
  disabledForSession = true;
  disposeBuffers();
}

const monitor = new BloomMonitor();
frameRateMonitors.push(monitor);

// Draws the frame first and then adds the bloom to it. Settings are read anew for each frame, so a
// change of quality takes effect without any other call.
wrap("drawScene", "bloom", (next) => (now) => {
  const { renderer } = stage;
  // Reset by hand, so that the draw call counts include all passes of the frame.
  renderer.info.autoReset = false;
  renderer.info.reset();
  const settings = currentSettings();
  if (!settings) {
    // Frees the buffers as soon as a frame has no bloom; on later frames this returns at once.
    disposeBuffers();
    next(now);
    return;
  }
  // Outside the `try`, so an error from drawing the scene itself isn't taken for a failure of the
  // bloom.
  next(now);
  try {
    addBloom(fittingBuffers(), settings);
  } catch (error) {
    console.warn("[Drovanne] Bloom disabled:", error);
    disable();
    // The failed pass may have left a small buffer as the target, and the repeated frame would
    // land there instead of on the canvas.
    renderer.setRenderTarget(null);
    next(now);
    return;
  }
  // The monitor is asked before the flag, so it gets every bloom frame's average even while bloom
  // is forced.
  if (monitor.isTooSlow(frameStatistics.average, now) && !isForced()) {
    disable();
    console.info("[Drovanne] Bloom turned off for this session to keep the frame rate up.");
  }
});

declare module "../../core/services" {
  interface Services {
    virizaPostFx: {
      /** Whether bloom will run in the next frame. */
      isActive(): boolean;
      disable(): void;
      enable(): void;
    };
  }
}

publish("virizaPostFx", {
  isActive: () => currentSettings() !== null,
  disable,
  // Lifts only the ban for the session, so bloom still stays off where the quality or device rules
  // it out. The monitor is reset too, as its earlier verdict belongs to the time before.
  enable() {
    disabledForSession = false;
    monitor.reset();
  },
});
