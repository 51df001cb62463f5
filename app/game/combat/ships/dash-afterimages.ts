/** The glowing afterimages of the hull that a dash leaves behind. */
import { AdditiveBlending, BoxGeometry, Color, type Group, MeshBasicMaterial } from "three";
import { on } from "../../core/moments";
import { run } from "../../core/state/run";
import { mergeMeshes } from "../../engine/effects/afterimages";
import { effectsLevel } from "../../engine/effects/effects-level";
import { MeshBatch } from "../../engine/effects/mesh-batch";
import { repeat, startEffect } from "../../engine/effects/timed-effects";
import { playerHull } from "./player-ship";
import { engineColor } from "./ship-colours";

/** How long a dash leaves afterimages. */
const BURST_MS = 240;
/** Time between two afterimages. */
const GAP_MS = 48;
/** How long each is visible. */
const LIFE_MS = 320;
const OPACITY = 0.32;

const light = { transparent: true, depthWrite: false, blending: AdditiveBlending, toneMapped: false } as const;
// The box is a placeholder: it lets the shader compile before the first dash.
const images = new MeshBatch("dashImages", new BoxGeometry(), new MeshBasicMaterial(light), 8);
/** The hull that the afterimages were last shaped after. */
let shapeOf: Group | null = null;
const tone = new Color();

function leaveImage(): void {
  if (!playerHull) return;
  if (playerHull !== shapeOf) {
    shapeOf = playerHull;
    // Only the hull itself, without engines, turret and upgrades.
    images.setGeometry(mergeMeshes(playerHull, ({ userData }) => userData.hdShipPart));
  }
  playerHull.updateWorldMatrix(true, false);
  const place = playerHull.matrixWorld.clone();
  const color = engineColor();
  startEffect(LIFE_MS, (t) => {
    // OPACITY is in sRGB, so it is applied before the conversion.
    tone.set(color).multiplyScalar(OPACITY * (1 - t));
    images.write(place, tone.convertSRGBToLinear());
  });
}

on("dashed", () => {
  if (run.gameRunning && effectsLevel() > 0) repeat(GAP_MS, BURST_MS, leaveImage);
});

/** The number of visible afterimages. */
export const countDashAfterimages = (): number => images.mesh.count;
