/**
 * Bright things bleed light. The finished picture is copied from the screen, its
 * bright parts are blurred at a quarter of the size and laid over it. All else
 * therefore looks the same with and without bloom. Where it costs too much it
 * goes off for good.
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
import { drawsInSoftware } from "../../core/browser/graphics-card";
import { runtimeProfile } from "../../core/browser/runtime-profile";
import { ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import { stage } from "../../core/state/stage";
import type { QualityName } from "../../core/tables";
import { blurPass, brightPass, screenPass } from "./bloom-shaders";
import { frameWatches, statistics } from "./frame-budget";
import { BloomWatch } from "./frame-rate-watchers";

interface BloomSettings {
  strength: number;
  /** Brightness on the screen from which on things glow. */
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

/** Set on the window, this keeps the bloom whatever it costs. */
const isForced = () => Boolean((globalThis as { __virizaBloomForce?: boolean }).__virizaBloomForce);

function presentSettings(): BloomSettings | null {
  const quality = ops.getGraphicsQuality();
  if (disabledForSession || (runtimeProfile.isMobile && quality !== "high")) return null;
  if (drawsInSoftware() && !isForced()) return null;
  return SETTINGS[quality];
}

interface Images {
  picture: FramebufferTexture;
  bright: WebGLRenderTarget;
  halfBlurred: WebGLRenderTarget;
  blurred: WebGLRenderTarget;
}

let images: Images | null = null;
const size = new Vector2();

/** The images for the screen's present size, made anew only when that changes. */
function fittingImages(): Images {
  stage.renderer.getDrawingBufferSize(size);
  const width = Math.max(1, size.x);
  const height = Math.max(1, size.y);
  if (images?.picture.width === width && images.picture.height === height) return images;
  freeImages();
  const picture = new FramebufferTexture(width, height);
  picture.minFilter = picture.magFilter = LinearFilter;
  const quarter = () =>
    new WebGLRenderTarget(Math.max(1, width >> 2), Math.max(1, height >> 2), { depthBuffer: false });
  images = { picture, bright: quarter(), halfBlurred: quarter(), blurred: quarter() };
  return images;
}

function freeImages(): void {
  if (!images) return;
  const { picture, bright, halfBlurred, blurred } = images;
  for (const image of [picture, bright, halfBlurred, blurred]) image.dispose();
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

function layBloomOver({ picture, bright, halfBlurred, blurred }: Images, { strength, threshold }: BloomSettings): void {
  stage.renderer.copyFramebufferToTexture(picture);
  brightPass.uniforms.image.value = picture;
  brightPass.uniforms.texel.value.set(1 / picture.width, 1 / picture.height);
  brightPass.uniforms.threshold.value = threshold;
  draw(brightPass, bright);
  blur(bright, halfBlurred, 1, 0);
  blur(halfBlurred, blurred, 0, 1);
  blur(blurred, halfBlurred, 2, 0);
  blur(halfBlurred, blurred, 0, 2);
  screenPass.uniforms.image.value = picture;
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
  next(now);
  try {
    layBloomOver(fittingImages(), settings);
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

declare module "../../core/services" {
  interface Services {
    virizaPostFx: {
      /** Bloom would run for the next picture. */
      isActive(): boolean;
      disable(): void;
      enable(): void;
    };
  }
}

publish("virizaPostFx", {
  isActive: () => presentSettings() !== null,
  disable: switchOff,
  enable() {
    disabledForSession = false;
    watch.forget();
  },
});
