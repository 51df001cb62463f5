/** What a dash leaves behind for a moment: the hull's shape as light, where the ship was. All of them are one draw. */
import { AdditiveBlending, BufferGeometry, Color, InstancedMesh, Matrix4, MeshBasicMaterial } from "three";
import { SIMULATION_STEP_MS } from "../core/frame-loop";
import { after } from "../core/operations";
import { run } from "../core/run";
import { stage } from "../core/stage";
import { effectsLevel } from "../effects/effects-level";
import { keepAlive } from "../scene/shared-marks";
import { hullShape } from "./hostile-hull";
import { playerHull } from "./player-ship";
import { engineColor } from "./ship-colours";
import type { ShipTemplate } from "./ship-template";

/** All in ms: how long a dash leaves images, one after how long, and how long each stays. */
const BURST_MS = 240;
const GAP_MS = 48;
const LIFE_MS = 320;
const BRIGHTNESS = 0.32;
const MOST = 8;

interface Image {
  place: Matrix4;
  color: Color;
  /** 0 when it is gone. */
  left: number;
}

const images: Image[] = Array.from({ length: MOST }, () => ({ place: new Matrix4(), color: new Color(), left: 0 }));
const burst = { left: 0, toNext: 0 };
const shade = new Color();
let mesh: InstancedMesh;

// From the start on, so that the first dash finds its shader ready.
after("init", "afterimages", (started) => {
  if (!started) return;
  const light = new MeshBasicMaterial({ transparent: true, depthWrite: false, blending: AdditiveBlending });
  mesh = new InstancedMesh(new BufferGeometry(), keepAlive(light), MOST);
  mesh.setColorAt(0, shade);
  mesh.name = "shipAfterimages";
  mesh.visible = mesh.frustumCulled = false;
  mesh.renderOrder = 4;
  stage.scene.add(mesh);
});

after("tryDash", "afterimages", (dashed) => {
  if (!dashed || !run.gameRunning) return;
  burst.left = BURST_MS;
  burst.toNext = 0;
});

after("runFrame", "afterimages", (_, _now, frameScale) => {
  const ms = frameScale * SIMULATION_STEP_MS;
  if (!run.gameRunning) {
    burst.left = 0;
    for (const image of images) image.left = 0;
  }
  for (const image of images) image.left = Math.max(0, image.left - ms);
  if (burst.left > 0) {
    burst.left -= ms;
    burst.toNext -= ms;
    if (burst.toNext <= 0) leaveImage();
  }
  show();
});

/** How many are seen. */
export const countAfterimages = (): number => mesh?.count ?? 0;

function leaveImage(): void {
  burst.toNext = GAP_MS;
  const image = images.find(({ left }) => left === 0);
  if (!image || !playerHull || effectsLevel() === 0) return;
  playerHull.updateWorldMatrix(true, false);
  image.place.copy(playerHull.matrixWorld);
  image.color.set(engineColor()).convertSRGBToLinear().multiplyScalar(BRIGHTNESS);
  image.left = LIFE_MS;
  mesh.geometry = hullShape(playerHull.userData.hdTemplate as ShipTemplate);
}

function show(): void {
  mesh.count = 0;
  for (const { place, color, left } of images) {
    if (left === 0) continue;
    mesh.setMatrixAt(mesh.count, place);
    mesh.setColorAt(mesh.count++, shade.copy(color).multiplyScalar(left / LIFE_MS));
  }
  mesh.visible = mesh.count > 0;
  mesh.instanceMatrix.needsUpdate = true;
  if (mesh.instanceColor) mesh.instanceColor.needsUpdate = true;
}
