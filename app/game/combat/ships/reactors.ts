/** The engines at work: flames that grow with the thrust, and the puffs that they leave behind. */
import { type BufferGeometry, type Group, Mesh, type MeshBasicMaterial, Quaternion, Sprite, Vector3 } from "three";
import { ops } from "../../core/operations";
import { jitter, random } from "../../core/values/random";
import { burningDensity } from "../../engine/effects/burning-density";
import { Exhaust } from "./exhaust";
import { FINE_SCALE, hasFineLooks } from "./fine-looks";
import { flameGeometry, flameMaterial, glowMaterial } from "./flame-looks";

type Flame = Mesh<BufferGeometry, MeshBasicMaterial>;

/** One nozzle of a live ship. */
export interface Reactor {
  radius: number;
  flame: Flame;
  core: Flame;
  glow: Sprite;
  /** Where its puffs start, in the ship's frame. */
  local: Vector3;
  /** Fractions of puffs carried from frame to frame. */
  acc: number;
  /** The puffs' start in the last frame. */
  lastNozzle: Vector3 | null;
}

/** How a ship moved since its reactors were last drawn. */
export interface ReactorState {
  nozzles: Reactor[];
  /** Units of its parent per model unit. */
  scale: number;
  lastPosition: Vector3 | null;
  /** World units per second. */
  speed: number;
  /** Afterburner of a dodge; 0 outside it. */
  boost: number;
  /** The pilot's own ship leaves an even ribbon. */
  own: boolean;
}

/** Fast ships reach full thrust at this speed, in world units per second. */
const CRUISE = 6;
const MAX_THRUST = 1.6;
/** A longer jump in one frame is no flight. */
const MAX_RIBBON_GAP = 4;

let exhaust: Exhaust | undefined;
const theExhaust = () => {
  exhaust ??= new Exhaust(ops.getGraphicsQuality() === "cinematic" ? 900 : 600);
  return exhaust;
};

/** Adds a flame, its white-hot core and its glow behind one nozzle of a ship. */
export function addReactor(ship: Group, position: Vector3, radius: number, color: number): Reactor {
  const flame = new Mesh(flameGeometry(), flameMaterial(color, 0.85));
  flame.name = "hdEngineFlame";
  flame.scale.set(1.6 * radius, 7 * radius, 1.6 * radius);
  flame.renderOrder = 6;
  const core = new Mesh(flameGeometry(), flameMaterial(0xffffff, 0.75));
  core.name = "hdHotCore";
  core.scale.set(0.8 * radius, 3.5 * radius, 0.8 * radius);
  core.renderOrder = 7;
  for (const mesh of [flame, core]) {
    mesh.position.copy(position);
    mesh.rotation.x = -Math.PI / 2;
  }
  const glow = new Sprite(glowMaterial(color, 0.9));
  glow.name = "hdEngineGlowSprite";
  glow.position.copy(position).z -= 0.6 * radius;
  glow.scale.setScalar(7 * radius);
  glow.renderOrder = 6;
  for (const painted of [flame, glow])
    Object.assign(painted.userData, { shipColorPart: "trail", hdOriginalColor: color });
  ship.add(flame, core, glow);
  const local = position.clone();
  local.z -= 0.9 * radius;
  return { radius, flame, core, glow, local, acc: 0, lastNozzle: null };
}

const place = new Vector3();
const back = new Vector3();
const heading = new Quaternion();
const nozzlePlace = new Vector3();
const from = new Vector3();
const puffPlace = new Vector3();
const puffVelocity = new Vector3();

/** Moves the puffs of all ships on. */
export function ageExhaust(seconds: number): void {
  theExhaust().advance(seconds);
}

/** One frame of a ship's engines; call it once the ship has its pose. */
export function updateReactors(ship: Group, state: ReactorState, seconds: number): void {
  ship.updateWorldMatrix(true, false);
  ship.getWorldPosition(place);
  state.lastPosition ??= place.clone();
  if (seconds > 0) {
    // Ships move in steps, which fast displays draw more than once: the speed eases over them.
    const speed = place.distanceTo(state.lastPosition) / seconds;
    state.speed += (speed - state.speed) * Math.min(1, 12 * seconds);
  }
  state.lastPosition.copy(place);

  const thrust = Math.min(MAX_THRUST, Math.max(Math.min(1, state.speed / CRUISE), state.boost * MAX_THRUST));
  back.set(0, 0, -1).applyQuaternion(ship.getWorldQuaternion(heading));
  const smooth = state.own && hasFineLooks;
  // The finer looks enlarge the hull, not its exhaust.
  const hullScale = state.scale / (smooth ? FINE_SCALE : 1);
  const worldScale = hullScale * (ship.parent?.matrixWorld.getMaxScaleOnAxis() ?? 1);
  const puffs = seconds * (18 + 55 * thrust) * burningDensity() * (smooth ? 2.5 : 1);
  for (const nozzle of state.nozzles) {
    drawFlame(nozzle, thrust);
    nozzle.acc += puffs;
    emitPuffs(nozzle, ship, thrust, worldScale, smooth);
  }
}

function drawFlame({ radius, flame, core, glow }: Reactor, thrust: number): void {
  const flicker = 0.85 + random() * 0.3;
  const length = radius * (4 + 5 * thrust) * flicker;
  flame.scale.set(1.6 * radius, length, 1.6 * radius);
  core.scale.set(0.8 * radius, 0.5 * length, 0.8 * radius);
  glow.scale.setScalar(radius * (3.4 + 1.6 * thrust) * flicker);
  flame.material.opacity = 0.42 + 0.3 * thrust;
  core.material.opacity = 0.35 + 0.25 * thrust;
  glow.material.opacity = 0.45 + 0.15 * random();
}

function emitPuffs(nozzle: Reactor, ship: Group, thrust: number, scale: number, smooth: boolean): void {
  ship.localToWorld(nozzlePlace.copy(nozzle.local));
  const last = nozzle.lastNozzle;
  const joined = smooth && last && last.distanceTo(nozzlePlace) < MAX_RIBBON_GAP;
  from.copy(joined ? last : nozzlePlace);
  if (smooth) nozzle.lastNozzle = (last ?? new Vector3()).copy(nozzlePlace);

  const count = Math.floor(nozzle.acc);
  nozzle.acc -= count;
  const { color } = nozzle.flame.material;
  const spread = smooth ? 0.45 : 1;
  const width = nozzle.radius * scale;
  for (let k = 1; k <= count; k++) {
    puffPlace.lerpVectors(from, nozzlePlace, smooth ? k / count : 1);
    puffPlace.x += jitter(width * spread);
    puffPlace.y += jitter(width * spread);
    puffPlace.z += jitter(width * spread);
    puffVelocity.copy(back).multiplyScalar((1.2 + 3 * thrust + random()) * scale * 1.2);
    puffVelocity.x += jitter(0.3 * scale * spread);
    puffVelocity.y += jitter(0.3 * scale * spread);
    puffVelocity.z += jitter(0.3 * scale * spread);
    const life = (0.25 + 0.25 * random() + 0.2 * thrust) * (smooth ? 0.85 : 1);
    theExhaust().emit(puffPlace, puffVelocity, life, width * (2.2 + 1.6 * random()) * (smooth ? 0.72 : 1), color);
  }
}
