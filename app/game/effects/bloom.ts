/**
 * Bright things bleed light. The scene is drawn into an image of its own, its
 * bright parts are blurred at a quarter of the size and laid over it on the
 * screen. Colours stay light until the last pass, which alone turns them into
 * what a screen shows. Where all this costs too much it goes off for good.
 */
import {
  HalfFloatType,
  Mesh,
  OrthographicCamera,
  PlaneGeometry,
  Scene,
  type ShaderMaterial,
  Vector2,
  WebGLRenderTarget,
} from "three";
import { ops, wrap } from "../core/operations";
import { runtimeProfile } from "../core/runtime-profile";
import { publish } from "../core/services";
import { stage } from "../core/stage";
import type { QualityName } from "../core/tables";
import { blurPass, brightPass, screenPass } from "./bloom-shaders";
import { frameWatches, statistics } from "./frame-budget";
import { BloomWatch } from "./frame-rate-watchers";

interface BloomSettings {
  strength: number;
  /** Brightness on the screen from which on things glow. */
  threshold: number;
  /** Samples per pixel of the scene's image. */
  samples: number;
}

const GENTLE: BloomSettings = { strength: 0.5, threshold: 0.66, samples: 0 };
const SETTINGS: Record<QualityName, BloomSettings | null> = {
  low: null,
  medium: GENTLE,
  high: { strength: 0.75, threshold: 0.58, samples: 4 },
  cinematic: GENTLE,
};

let disabledForSession = false;

function presentSettings(): BloomSettings | null {
  const quality = ops.getGraphicsQuality();
  if (disabledForSession || (runtimeProfile.isMobile && quality !== "high")) return null;
  return SETTINGS[quality];
}

interface Images {
  samples: number;
  scene: WebGLRenderTarget;
  bright: WebGLRenderTarget;
  halfBlurred: WebGLRenderTarget;
  blurred: WebGLRenderTarget;
}

let images: Images | null = null;
const size = new Vector2();

/** The images for the screen's present size, made anew only when that changes. */
function fittingImages({ samples }: BloomSettings): Images {
  stage.renderer.getDrawingBufferSize(size);
  const width = Math.max(1, size.x);
  const height = Math.max(1, size.y);
  if (images?.scene.width === width && images.scene.height === height && images.samples === samples) return images;
  freeImages();
  const quarter = () =>
    new WebGLRenderTarget(Math.max(1, width >> 2), Math.max(1, height >> 2), {
      type: HalfFloatType,
      depthBuffer: false,
    });
  images = {
    samples,
    scene: new WebGLRenderTarget(width, height, { type: HalfFloatType, samples }),
    bright: quarter(),
    halfBlurred: quarter(),
    blurred: quarter(),
  };
  return images;
}

function freeImages(): void {
  if (!images) return;
  const { scene, bright, halfBlurred, blurred } = images;
  for (const image of [scene, bright, halfBlurred, blurred]) image.dispose();
  images = null;
}

const quad = new Mesh(new PlaneGeometry(2, 2));
quad.frustumCulled = false;
const passScene = new Scene().add(quad);
const passCamera = new OrthographicCamera();

function draw({ material }: { material: ShaderMaterial }, target: WebGLRenderTarget | null): void {
  quad.material = material;
  stage.renderer.setRenderTarget(target);
  stage.renderer.render(passScene, passCamera);
}

function blur(from: WebGLRenderTarget, to: WebGLRenderTarget, x: number, y: number): void {
  blurPass.uniforms.image.value = from.texture;
  blurPass.uniforms.reach.value.set(x / from.width, y / from.height);
  draw(blurPass, to);
}

function layBloomOver({ scene, bright, halfBlurred, blurred }: Images, { strength, threshold }: BloomSettings): void {
  brightPass.uniforms.image.value = scene.texture;
  brightPass.uniforms.texel.value.set(1 / scene.width, 1 / scene.height);
  brightPass.uniforms.threshold.value = threshold;
  draw(brightPass, bright);
  blur(bright, halfBlurred, 1, 0);
  blur(halfBlurred, blurred, 0, 1);
  blur(blurred, halfBlurred, 2, 0);
  blur(halfBlurred, blurred, 0, 2);
  screenPass.uniforms.image.value = scene.texture;
  screenPass.uniforms.glow.value = blurred.texture;
  screenPass.uniforms.strength.value = strength;
  draw(screenPass, null);
}

function switchOff(): void {
  disabledForSession = true;
  freeImages();
}

const watch = new BloomWatch();
frameWatches.push(watch);

wrap("drawScene", "bloom", (next) => (now) => {
  const { renderer } = stage;
  // One picture's counts are those of all its passes.
  renderer.info.autoReset = false;
  renderer.info.reset();
  const settings = presentSettings();
  if (!settings) {
    freeImages();
    next(now);
    return;
  }
  try {
    const fitting = fittingImages(settings);
    renderer.setRenderTarget(fitting.scene);
    next(now);
    layBloomOver(fitting, settings);
  } catch (error) {
    console.warn("[Drovanne] Bloom disabled:", error);
    switchOff();
    renderer.setRenderTarget(null);
    next(now);
    return;
  }
  if (watch.isTooSlow(statistics.average, now) && !isForced()) {
    switchOff();
    console.info("[Drovanne] Bloom turned off for this session to keep the frame rate up.");
  }
});

/** Set on the window, this keeps the bloom whatever it costs. */
const isForced = () => Boolean((globalThis as { __virizaBloomForce?: boolean }).__virizaBloomForce);

publish("virizaPostFx", {
  isActive: () => presentSettings() !== null,
  disable: switchOff,
  enable() {
    disabledForSession = false;
    watch.forget();
  },
});
