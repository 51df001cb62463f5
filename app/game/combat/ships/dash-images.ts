/** What a dash leaves behind for a moment: the hull as light, where the ship was. */
import { AdditiveBlending, BoxGeometry, Color, type Group, MeshBasicMaterial } from "three";
import { on } from "../../core/moments";
import { run } from "../../core/state/run";
import { shapeOfParts } from "../../engine/effects/afterimages";
import { BodyBatch } from "../../engine/effects/body-batch";
import { effectsLevel } from "../../engine/effects/effects-level";
import { fx, repeat } from "../../engine/effects/timed-effects";
import { playerHull } from "./player-ship";
import { engineColor } from "./ship-colours";

/** All in ms: how long a dash leaves images, one after how long, and how long each stays. */
const BURST_MS = 240;
const GAP_MS = 48;
const LIFE_MS = 320;
const OPACITY = 0.32;

const light = { transparent: true, depthWrite: false, blending: AdditiveBlending, toneMapped: false } as const;
// Any solid shape has the shader made that a hull's will need.
const images = new BodyBatch("dashImages", new BoxGeometry(), new MeshBasicMaterial(light), 8);
/** The hull whose shape the images have. */
let shapeOf: Group | null = null;
const tone = new Color();

function leaveImage(): void {
  if (!playerHull) return;
  if (playerHull !== shapeOf) {
    shapeOf = playerHull;
    // Neither engines nor gun nor what was added to the hull.
    images.reshape(shapeOfParts(playerHull, ({ userData }) => userData.hdShipPart));
  }
  playerHull.updateWorldMatrix(true, false);
  const place = playerHull.matrixWorld.clone();
  const color = engineColor();
  fx(LIFE_MS, (t) => {
    // The opacity is meant as the eye sees it.
    tone.set(color).multiplyScalar(OPACITY * (1 - t));
    images.write(place, tone.convertSRGBToLinear());
  });
}

on("dashed", () => {
  if (run.gameRunning && effectsLevel() > 0) repeat(GAP_MS, BURST_MS, leaveImage);
});

/** How many are seen. */
export const countDashImages = (): number => images.mesh.count;
