/** The painted sky round the carrier: one sphere that takes a new picture in each sector and turns slowly. */
import { LinearFilter, Mesh, SphereGeometry } from "three";
import { drawsInSoftware } from "../../core/browser/graphics-card";
import { exposeToConsole } from "../../core/console-names";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { frameScaleOf } from "./frame-scale";
import { finishTexture } from "./painting";
import { getQualityNumber } from "./quality";
import { LARGE, type Painting, paintSky } from "./sky-painter";
import { SKY_PALETTES, skyNumber, skyPalette } from "./sky-palettes.data";
import { addSkyStars, sharpenSkyStars, tintSkyStars } from "./sky-stars";
import { setWisps, skyMaterial } from "./sky-wisps";

const RADIUS = 92;
const motion = { turn: 0, phase: 0 };

export function addPanoramaSky(sectorIndex: number): void {
  const sky = new Mesh(
    new SphereGeometry(RADIUS, getQualityNumber(32, 48, 72), getQualityNumber(16, 24, 36)),
    // The smooth darkness would show steps without dithering.
    skyMaterial(),
  );
  setWisps(sky.material, hasWisps()); // or its first shader would serve one picture alone
  sky.position.y = 13;
  // Behind all else and after it: most of it lies behind the carrier, and those pixels cost nothing then.
  sky.renderOrder = 1000;
  stage.panoramaSky = sky;
  stage.scene.add(sky);
  addSkyStars(RADIUS - 1);
  applyPanoramaSky(sectorIndex);
}

/** Dresses the sky for a sector. */
export function applyPanoramaSky(index: number = run.levelIndex): void {
  const sky = stage.panoramaSky;
  if (!sky) return;
  if (!sky.material.map) while (!paintSkyAhead(index));
  wearSky(index);
  sky.rotation.set(0, 0.73 * index, 0);
  motion.turn = 0.000055 + 0.000012 * (index % 6);
  motion.phase = 0.9 * index;
}

/** A sky that is not painted yet comes a moment later; until then the last one stays. */
function wearSky(index: number): void {
  const map = stage.textureCache[skyKey(index)];
  if (!map || !stage.panoramaSky) return;
  stage.panoramaSky.material.map = map;
  tintSkyStars(skyPalette(index).starTint);
}

/** All sectors of a palette share one picture. */
const KEYS = SKY_PALETTES.map((_, number) => `__sky${number}`);
const skyKey = (sectorIndex: number) => KEYS[skyNumber(sectorIndex)] as string;

/** What the main thread gives to a painting in one frame, in ms. */
const SLICE_MS = 2.5;
let easel: { key: string; isFine: boolean; painting: Painting } | undefined;

/** Paints at a sector's sky for a few ms, if it is not there yet; true once it is. */
export function paintSkyAhead(index: number): boolean {
  const key = skyKey(index);
  const isFine = ops.getGraphicsQuality() !== "low";
  const last = stage.textureCache[key];
  // A coarse sky is painted anew for a better quality, but no fight waits for that.
  if (last && (last.userData.isFine || !isFine || isPlaying())) return true;
  if (easel?.key !== key || easel.isFine !== isFine) {
    const seed = Math.imul(skyNumber(index) + 1, 2654435761);
    easel = { key, isFine, painting: paintSky(skyPalette(index), seed, isFine) };
  }
  const end = performance.now() + SLICE_MS;
  while (performance.now() < end) {
    const { done, value } = easel.painting.next();
    if (value === LARGE) return false;
    if (!done) continue;
    easel = undefined;
    const picture = finishTexture(value, { data: true });
    // The sky is always seen straight on and never from afar.
    picture.generateMipmaps = false;
    picture.minFilter = LinearFilter;
    picture.userData.isFine = isFine;
    stage.renderer.initTexture(picture);
    last?.dispose();
    stage.textureCache[key] = picture;
    return true;
  }
  return false;
}

on("frame", () => {
  if (!paintSkyAhead(run.levelIndex)) return;
  wearSky(run.levelIndex);
  // A checkpoint is time enough for the next sector's sky.
  if (run.rewardPause) paintSkyAhead(run.levelIndex + 1);
});

/** A phone that keeps its full frame rate has the sky of a desk in low quality, too. */
const isFastPhone = () => ops.getQualityPreset().targetFps === 60 && !drawsInSoftware();

const hasWisps = () => isFastPhone() || ops.getGraphicsQuality() !== "low";

const frameScale = frameScaleOf();

/** Turns the sky. */
export function updatePanoramaSky(now: number): void {
  const sky = stage.panoramaSky;
  if (!sky) return;
  setWisps(sky.material, hasWisps());
  sharpenSkyStars();
  sky.rotation.y += motion.turn * frameScale(now);
  sky.rotation.x = 0.012 * Math.sin(0.00008 * now + motion.phase);
}

exposeToConsole({ applyPanoramaSky, paintSkyAhead, updatePanoramaSky });
