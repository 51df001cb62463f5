/** The painted sky round the carrier: one sphere that takes a new picture in each sector and turns slowly. */
import { BackSide, LinearFilter, Mesh, MeshBasicMaterial, SphereGeometry } from "three";
import { define, ops } from "../core/operations";
import { run } from "../core/run";
import { stage } from "../core/stage";
import { frameScaleOf } from "./frame-scale";
import { finishTexture, paintedOnce } from "./painting";
import { paintSky } from "./sky-painter";
import { skyNumber, skyPalette } from "./sky-palettes.data";

declare module "../core/operations" {
  interface Operations {
    /** Dresses the sky for a sector. */
    applyPanoramaSky(index?: number): void;
    /** Turns the sky. */
    updatePanoramaSky(now: number): void;
  }
}

const motion = { turn: 0, phase: 0 };

export function addPanoramaSky(sectorIndex: number): void {
  const sky = new Mesh(
    new SphereGeometry(92, ops.getQualityNumber(32, 48, 72), ops.getQualityNumber(16, 24, 36)),
    // The smooth darkness would show steps without dithering.
    new MeshBasicMaterial({ side: BackSide, depthWrite: false, fog: false, dithering: true }),
  );
  sky.position.y = 13;
  sky.renderOrder = -10;
  stage.panoramaSky = sky;
  stage.scene.add(sky);
  ops.applyPanoramaSky(sectorIndex);
}

define("applyPanoramaSky", (index = run.levelIndex) => {
  const sky = stage.panoramaSky;
  if (!sky) return;
  (sky.material as MeshBasicMaterial).map = skyTexture(index);
  sky.rotation.set(0, 0.73 * index, 0);
  motion.turn = 0.000055 + 0.000012 * (index % 6);
  motion.phase = 0.9 * index;
});

/** One picture for all sectors of a palette, painted when the first of them is reached. */
function skyTexture(sectorIndex: number) {
  return paintedOnce(`__sky${skyNumber(sectorIndex)}`, () => {
    const fine = ops.getGraphicsQuality() !== "low";
    const seed = Math.imul(sectorIndex + 1, 2654435761);
    const picture = finishTexture(paintSky(skyPalette(sectorIndex), seed, fine));
    // The sky is always seen straight on and never from afar.
    picture.generateMipmaps = false;
    picture.minFilter = LinearFilter;
    return picture;
  });
}

const frameScale = frameScaleOf();

define("updatePanoramaSky", (now) => {
  const sky = stage.panoramaSky;
  if (!sky) return;
  sky.rotation.y += motion.turn * frameScale(now);
  sky.rotation.x = 0.012 * Math.sin(0.00008 * now + motion.phase);
});
