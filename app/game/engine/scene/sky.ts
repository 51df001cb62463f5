/** The painted sky around the carrier: a slowly rotating sphere with a different texture in each sector. */
import { LinearFilter, Mesh, SphereGeometry } from "three";
import { usesSoftwareRendering } from "../../core/browser/software-rendering";
import { exposeToConsole } from "../../core/console-names";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { toTexture } from "./canvas-textures";
import { createFrameScale } from "./frame-scale";
import { getQualityNumber, hasSimpleShaders } from "./quality";
import { NEXT_FRAME, type Painting, paintSky } from "./sky-painter";
import { SKY_PALETTES, skyNumber, skyPalette } from "./sky-palettes.data";
import { addSkyStars, tintSkyStars, updateSkyStarSize } from "./sky-stars";
import { showWisps, skyMaterial } from "./sky-wisps";

const RADIUS = 92;
/** The slow rotation of the current sky; `turn` is in radians per step. */
const motion = { turn: 0, phase: 0 };

export function addPanoramaSky(sectorIndex: number): void {
  const sky = new Mesh(
    new SphereGeometry(RADIUS, getQualityNumber(32, 48, 72), getQualityNumber(16, 24, 36)),
    skyMaterial(),
  );
  sky.position.y = 13;
  sky.renderOrder = DRAW_ORDER.sky;
  stage.panoramaSky = sky;
  stage.scene.add(sky);
  addSkyStars(RADIUS - 1);
  applyPanoramaSky(sectorIndex);
  showWisps(sky.material, hasWisps()); // before the first render, which would otherwise compile a shader for nothing
}

/** Shows a sector's sky. */
export function applyPanoramaSky(index: number = run.levelIndex): void {
  const sky = stage.panoramaSky;
  if (!sky) return;
  if (!sky.material.map) while (needsSkyPainting(index)) paintSkyAhead(index);
  showTexture(index);
  sky.rotation.set(0, 0.73 * index, 0);
  motion.turn = 0.000055 + 0.000012 * (index % 6);
  motion.phase = 0.9 * index;
}

/** Shows the texture of a sector's sky. If it isn't painted yet, the last sky stays until it is. */
function showTexture(index: number): void {
  const map = stage.textureCache[skyKey(index)];
  if (!map || !stage.panoramaSky) return;
  stage.panoramaSky.material.map = map;
  tintSkyStars(skyPalette(index).starTint);
}

/** Texture cache keys. Sectors with the same palette share a texture. */
const KEYS = SKY_PALETTES.map((_, number) => `__sky${number}`);
const skyKey = (sectorIndex: number) => KEYS[skyNumber(sectorIndex)] as string;

/** Time per frame for painting, so that the game stays smooth meanwhile. */
const SLICE_MS = 2.5;
/** The sky that is being painted. */
let current: { key: string; isFine: boolean; painting: Painting } | undefined;

const wantsFineSky = () => ops.getGraphicsQuality() !== "low";

/**
 * Whether a sector's sky has to be painted now: it has no texture yet, or one that is too coarse for the quality. A
 * coarse texture is replaced only outside of play.
 */
export function needsSkyPainting(index: number): boolean {
  const texture = stage.textureCache[skyKey(index)];
  return !texture || (wantsFineSky() && !texture.userData.isFine && !isPlaying());
}

/** Paints a sector's sky for a few ms, if it needs it. Call this in every frame until `needsSkyPainting` is false. */
export function paintSkyAhead(index: number): void {
  if (!needsSkyPainting(index)) return;
  const key = skyKey(index);
  const isFine = wantsFineSky();
  if (current?.key !== key || current.isFine !== isFine) {
    const seed = Math.imul(skyNumber(index) + 1, 2654435761);
    current = { key, isFine, painting: paintSky(skyPalette(index), seed, isFine) };
  }
  const end = performance.now() + SLICE_MS;
  while (performance.now() < end) {
    const { done, value } = current.painting.next();
    if (value === NEXT_FRAME) return;
    if (!done) continue;
    current = undefined;
    const texture = toTexture(value, { data: true });
    // The sky always has the same size on the screen, so it needs no mipmaps.
    texture.generateMipmaps = false;
    texture.minFilter = LinearFilter;
    texture.userData.isFine = isFine;
    stage.renderer.initTexture(texture);
    stage.textureCache[key]?.dispose();
    stage.textureCache[key] = texture;
    return;
  }
}

on("frame", () => {
  paintSkyAhead(run.levelIndex);
  if (needsSkyPainting(run.levelIndex)) return;
  showTexture(run.levelIndex);
  // Use the time at a checkpoint for the next sector's sky.
  if (run.rewardPause) paintSkyAhead(run.levelIndex + 1);
});

/** Phones that reach the full frame rate get the wisps even in low quality. */
const isFastPhone = () => ops.getQualityPreset().targetFps === 60 && !usesSoftwareRendering();

const hasWisps = () => isFastPhone() || !hasSimpleShaders();

const frameScale = createFrameScale();

/** Rotates the sky. */
export function updatePanoramaSky(now: number): void {
  const sky = stage.panoramaSky;
  if (!sky) return;
  showWisps(sky.material, hasWisps());
  updateSkyStarSize();
  sky.rotation.y += motion.turn * frameScale(now);
  sky.rotation.x = 0.012 * Math.sin(0.00008 * now + motion.phase);
}

exposeToConsole({ applyPanoramaSky, needsSkyPainting, paintSkyAhead, updatePanoramaSky });
