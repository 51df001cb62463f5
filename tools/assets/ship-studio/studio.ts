/** Renders the game's ship and turret models to images. `makers/ship-pictures.ts` opens this page and calls `shoot`. */
import "../../../app/game/core/scene/colour-management.ts";
import {
  ACESFilmicToneMapping,
  AmbientLight,
  Box3,
  DirectionalLight,
  type Group,
  HemisphereLight,
  MathUtils,
  PCFShadowMap,
  PerspectiveCamera,
  PMREMGenerator,
  Scene,
  Vector3,
  WebGLRenderer,
} from "three";
import { RoomEnvironment } from "three/examples/jsm/environments/RoomEnvironment.js";
import { createShip, liveShips } from "../../../app/game/combat/ships/friendly-ship.ts";
import { panel } from "../../../app/game/combat/ships/materials.ts";
import { updateReactors } from "../../../app/game/combat/ships/reactors.ts";
import { shipTemplate } from "../../../app/game/combat/ships/ship-template.ts";
import { buildTurret } from "../../../app/game/combat/ships/turret-model.ts";
import { define } from "../../../app/game/core/operations.ts";
import { GRAPHICS_QUALITY_PRESETS } from "../../../app/game/core/tables/index.ts";
import { seedRandom } from "../../../app/game/core/values/random.ts";

/** What the picture shows: either a ship or a gun. */
export interface Shot {
  /**
   * If both are given, the gun wins.
   */
  ship?: string;
  gun?: string;
  /** Camera angles in degrees: around the ship, starting at its nose, and upwards. */
  around: number;
  up: number;
}

const WIDTH = 1600;
const HEIGHT = 1100;
/** How long the engines' flames are, from 0 to 1. */
const THRUST = 0.25;

define("getGraphicsQuality", () => "high");
define("getQualityPreset", () => GRAPHICS_QUALITY_PRESETS.high);
// Checks every 20 ms until the panel's image is more than one pixel wide. The module waits here,
// so `shoot` appears on the window only afterwards.
while (panel().image.width === 1) await new Promise((resolve) => setTimeout(resolve, 20));

/**
 * `preserveDrawingBuffer` keeps the picture readable for `toDataURL`, and `alpha` with the clear
 * alpha of 0 leaves the background transparent.
 */
const renderer = new WebGLRenderer({ antialias: true, alpha: true, preserveDrawingBuffer: true });
renderer.toneMapping = ACESFilmicToneMapping;
renderer.toneMappingExposure = 0.88;
renderer.shadowMap.enabled = true;
renderer.shadowMap.type = PCFShadowMap;
renderer.setSize(WIDTH, HEIGHT);
renderer.setClearColor(0, 0);
document.body.append(renderer.domElement);
/**
 * Computed once and shared by the scenes of all shots.
 */
const room = new PMREMGenerator(renderer).fromScene(new RoomEnvironment(), 0.04).texture;

function light(scene: Scene): void {
  const key = new DirectionalLight(0xfff0dc, 1.15 * Math.PI);
  key.position.set(8, 12, 6);
  key.castShadow = true;
  key.shadow.mapSize.set(2048, 2048);
  key.shadow.normalBias = 0.01;
  key.shadow.radius = 3;
  // The shadow camera covers a box 6 units wide and high around the line from the light to the
  // origin. The light is about 15.6 units away, well between `near` and `far`. Parts outside the
  // box cast no shadow.
  Object.assign(key.shadow.camera, { left: -3, right: 3, top: 3, bottom: -3, near: 5, far: 30 });
  const rim = new DirectionalLight(0x6fd8ff, 0.2 * Math.PI);
  rim.position.set(-10, 2.2, -12);
  scene.add(
    new AmbientLight(0xbcd4ff, 0.14 * Math.PI),
    new HemisphereLight(0x8fb8ff, 0x1a1020, 0.3 * Math.PI),
    key,
    rim,
  );
  scene.environment = room;
  scene.environmentIntensity = 0.35;
}

function buildModel({ ship, gun }: Shot): Group | null {
  if (gun) return buildTurret(gun);
  const template = shipTemplate(ship ?? "");
  // An unknown ship has no template, and `shoot` turns the empty result into an error.
  return template && createShip(template, 3);
}

function shoot(shot: Shot): string {
  // Restarts the random numbers for each shot, so that the result doesn't depend on the shots
  // before it.
  seedRandom(1);
  const scene = new Scene();
  light(scene);
  const model = buildModel(shot);
  if (!model) throw new Error(`There is no model for ${JSON.stringify(shot)}.`);
  scene.add(model);
  model.updateMatrixWorld();
  // A model without an entry here skips the engine setup. The entry is removed after use, so ships
  // from earlier shots don't stay registered.
  const engines = liveShips.get(model);
  if (engines) {
    engines.boost = THRUST / 1.6;
    updateReactors(model, engines, 0);
    liveShips.delete(model);
  }

  const camera = new PerspectiveCamera(20, WIDTH / HEIGHT, 0.1, 200);
  const around = MathUtils.degToRad(shot.around);
  const up = MathUtils.degToRad(shot.up);
  // At 0° around and 0° up this points along +z; 90° around gives +x, and 90° up gives +y.
  const direction = new Vector3(Math.sin(around) * Math.cos(up), Math.sin(up), Math.cos(around) * Math.cos(up));
  // The first child counts whatever its name. Flames, glows and cores are left out, as they would
  // make the ship itself smaller in the picture.
  const body = new Box3().setFromObject(model.children[0] as Group);
  for (const part of model.children) if (!/Flame|Glow|Core/.test(part.name)) body.expandByObject(part);
  fillPicture(camera, body, direction);
  renderer.render(scene, camera);
  return renderer.domElement.toDataURL("image/png");
}

/** Moves the camera to where the body just fills the picture. */
function fillPicture(camera: PerspectiveCamera, body: Box3, direction: Vector3): void {
  const middle = body.getCenter(new Vector3());
  let distance = 4;
  const corner = new Vector3();
  // Distance and size on screen are only roughly inversely proportional, because near corners grow
  // faster than far ones. Repeating the correction closes in on the right distance.
  for (let turn = 0; turn < 12; turn++) {
    camera.position.copy(direction).multiplyScalar(distance).add(middle);
    camera.lookAt(middle);
    // `project` uses the camera's inverse world matrix, which would still belong to the previous
    // position without this call.
    camera.updateMatrixWorld();
    let most = 0;
    for (let i = 0; i < 8; i++) {
      // The three bits of `i` choose the corner: 5 is binary 101, so it takes the largest x, the
      // smallest y and the largest z.
      corner.set(i & 1 ? body.max.x : body.min.x, i & 2 ? body.max.y : body.min.y, i & 4 ? body.max.z : body.min.z);
      corner.project(camera);
      most = Math.max(most, Math.abs(corner.x), Math.abs(corner.y));
    }
    // Projected coordinates run from −1 to 1, and the outermost corner should land at 0.97. If it
    // is at 0.485, the distance halves, from 4 to 2.
    distance *= most / 0.97;
  }
}

// Functions in a module aren't global, so `shoot` must be put on the window to be callable from
// outside.
Object.assign(window, { shoot });
