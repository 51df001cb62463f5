/** The engines of ships: flames that grow with the thrust, and exhaust puffs. */
import { type BufferGeometry, type Group, Mesh, type MeshBasicMaterial, Quaternion, Sprite, Vector3 } from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { jitter, random } from "../../core/values/random";
import { fireDensity } from "../../engine/effects/fire-density";
import { ENHANCED_HULL_SCALE, hasEnhancedVisuals } from "./enhanced-visuals";
import { emitExhaust } from "./exhaust";
import { flameGeometry, flameMaterial, glowMaterial } from "./flame-materials";

type Flame = Mesh<BufferGeometry, MeshBasicMaterial>;

/** One nozzle of a ship with running engines. */
export interface Reactor {
  radius: number;
  flame: Flame;
  core: Flame;
  glow: Sprite;
  /** Where puffs are emitted, in the ship's local space. */
  local: Vector3;
  /** Accumulates puffs to emit: fractions are carried over to the next frame. */
  acc: number;
  /** World position of `local` in the last frame. */
  lastNozzle: Vector3 | null;
}

/** The state of a ship's engines. */
export interface ReactorState {
  nozzles: Reactor[];
  /** The hull's scale within its parent. */
  scale: number;
  lastPosition: Vector3 | null;
  /** World units per second. */
  speed: number;
  /** Afterburner during a dash; otherwise 0. */
  boost: number;
  /** The player's own ship has a smoother exhaust. */
  isPlayer: boolean;
}

/** Thrust is 1 at this speed, in world units per second. */
const CRUISE_SPEED = 6;
const MAX_THRUST = 1.6;
/** If a ship moves further than this in one frame it was teleported, so the trail isn't continued. */
const MAX_RIBBON_GAP = 4;

/** Adds a flame with a white-hot core and a glow behind one nozzle of a ship. */
export function addReactor(ship: Group, position: Vector3, radius: number, color: number): Reactor {
  const flame = new Mesh(flameGeometry(), flameMaterial(color, 0.85));
  flame.name = "hdEngineFlame";
  flame.scale.set(1.6 * radius, 7 * radius, 1.6 * radius);
  flame.renderOrder = DRAW_ORDER.light;
  const core = new Mesh(flameGeometry(), flameMaterial(0xffffff, 0.75));
  core.name = "hdHotCore";
  core.scale.set(0.8 * radius, 3.5 * radius, 0.8 * radius);
  core.renderOrder = DRAW_ORDER.light + 1;
  for (const mesh of [flame, core]) {
    mesh.position.copy(position);
    mesh.rotation.x = -Math.PI / 2;
  }
  const glow = new Sprite(glowMaterial(color, 0.9));
  glow.name = "hdEngineGlowSprite";
  glow.position.copy(position).z -= 0.6 * radius;
  glow.scale.setScalar(7 * radius);
  glow.renderOrder = DRAW_ORDER.light;
  for (const painted of [flame, glow])
    Object.assign(painted.userData, { shipColorPart: "trail", hdOriginalColor: color });
  ship.add(flame, core, glow);
  const local = position.clone();
  local.z -= 0.9 * radius;
  return { radius, flame, core, glow, local, acc: 0, lastNozzle: null };
}

const shipPosition = new Vector3();
const backward = new Vector3();
const rotation = new Quaternion();
const nozzlePosition = new Vector3();
const from = new Vector3();
const puffPosition = new Vector3();
const puffVelocity = new Vector3();

/** Updates a ship's engines each frame. Call it after the ship has been posed. */
export function updateReactors(ship: Group, state: ReactorState, seconds: number): void {
  ship.updateWorldMatrix(true, false);
  ship.getWorldPosition(shipPosition);
  state.lastPosition ??= shipPosition.clone();
  if (seconds > 0) {
    // Smooth the speed: on fast displays a ship doesn't move in every frame.
    const speed = shipPosition.distanceTo(state.lastPosition) / seconds;
    state.speed += (speed - state.speed) * Math.min(1, 12 * seconds);
  }
  state.lastPosition.copy(shipPosition);

  const thrust = Math.min(MAX_THRUST, Math.max(Math.min(1, state.speed / CRUISE_SPEED), state.boost * MAX_THRUST));
  backward.set(0, 0, -1).applyQuaternion(ship.getWorldQuaternion(rotation));
  const smooth = state.isPlayer && hasEnhancedVisuals;
  // The enhanced visuals enlarge the hull, but not its exhaust.
  const hullScale = state.scale / (smooth ? ENHANCED_HULL_SCALE : 1);
  const worldScale = hullScale * (ship.parent?.matrixWorld.getMaxScaleOnAxis() ?? 1);
  const puffs = seconds * (18 + 55 * thrust) * fireDensity() * (smooth ? 2.5 : 1);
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
  ship.localToWorld(nozzlePosition.copy(nozzle.local));
  const last = nozzle.lastNozzle;
  const isContinuous = smooth && last && last.distanceTo(nozzlePosition) < MAX_RIBBON_GAP;
  from.copy(isContinuous ? last : nozzlePosition);
  if (smooth) nozzle.lastNozzle = (last ?? new Vector3()).copy(nozzlePosition);

  const count = Math.floor(nozzle.acc);
  nozzle.acc -= count;
  const { color } = nozzle.flame.material;
  const spread = smooth ? 0.45 : 1;
  const width = nozzle.radius * scale;
  for (let k = 1; k <= count; k++) {
    puffPosition.lerpVectors(from, nozzlePosition, smooth ? k / count : 1);
    puffPosition.x += jitter(width * spread);
    puffPosition.y += jitter(width * spread);
    puffPosition.z += jitter(width * spread);
    puffVelocity.copy(backward).multiplyScalar((1.2 + 3 * thrust + random()) * scale * 1.2);
    puffVelocity.x += jitter(0.3 * scale * spread);
    puffVelocity.y += jitter(0.3 * scale * spread);
    puffVelocity.z += jitter(0.3 * scale * spread);
    const life = (0.25 + 0.25 * random() + 0.2 * thrust) * (smooth ? 0.85 : 1);
    emitExhaust(puffPosition, puffVelocity, life, width * (2.2 + 1.6 * random()) * (smooth ? 0.72 : 1), color);
  }
}
