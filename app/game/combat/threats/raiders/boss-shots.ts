/**
 * The nine shot models of bosses, in the colour of danger and the boss's second colour. They fly along their +z axis.
 */
import {
  BoxGeometry,
  type BufferGeometry,
  ConeGeometry,
  CylinderGeometry,
  Group,
  Mesh,
  type Object3D,
  OctahedronGeometry,
  SphereGeometry,
  TorusGeometry,
} from "three";
import { exposeToConsole } from "../../../core/console-names";
import { DRAW_ORDER } from "../../../core/scene/draw-order";
import { linearHex } from "../../../core/scene/linear-colour";
import type { EnemyProjectileRecord, EnemyRecord } from "../../../core/state/records";
import type { BossProjectile } from "../../../core/tables";
import { addSharedLook } from "../../../engine/effects/shared-look";
import {
  addProjectileHalo,
  getProjectileFxBasicMaterial,
  getProjectileFxGeometry,
} from "../../../engine/effects/shared-materials";
import { dangerGlow } from "../danger-colour";

/** Adds a main part, or one in the boss's second colour. */
type AddPart = (isMain: boolean, name: string, build: () => BufferGeometry, x?: number, y?: number, z?: number) => Mesh;

const QUARTER = Math.PI / 2;
const SIDES = [-1, 1] as const;

/**
 * These helpers return builders instead of geometries, so nothing is built until the shared store
 * asks for it. The first radius is at the front, +z.
 */
const rod = (front: number, back: number, length: number, sides: number) => () =>
  new CylinderGeometry(front, back, length, sides).rotateX(QUARTER);
/**
 * The cone's tip points forward.
 */
const dart = (radius: number, length: number, sides: number) => () =>
  new ConeGeometry(radius, length, sides).rotateX(QUARTER);
const ball = (radius: number, round: number, high: number) => () => new SphereGeometry(radius, round, high);
/** A ring around the flight direction. */
const hoop = (radius: number, tube: number, round: number) => () =>
  new TorusGeometry(radius, tube, 8, round).rotateX(QUARTER);
const box = (x: number, y: number, z: number) => () => new BoxGeometry(x, y, z);

/**
 * Each entry adds the parts of one model. Parts without a position sit at the shot's centre.
 */
const SHOTS: Readonly<Record<BossProjectile, (add: AddPart) => void>> = {
  rail(add) {
    add(true, "beam", rod(0.05, 0.08, 1.2, 10));
    // The core runs inside the beam and is 0.15 longer, so it shows as a tip of 0.075 at each end.
    add(false, "beam core", rod(0.018, 0.018, 1.35, 8));
  },
  flare(add) {
    add(true, "flare", dart(0.18, 0.52, 16));
    add(false, "flare ring", hoop(0.18, 0.025, 22), 0, 0, -0.16);
  },
  orb(add) {
    add(true, "orb", ball(0.2, 18, 12));
    // The ring's inner radius is 0.24 - 0.025 = 0.215, which leaves a thin gap around the orb of
    // 0.2.
    add(false, "orb shell", () => new TorusGeometry(0.24, 0.025, 8, 28).rotateY(QUARTER));
  },
  split(add) {
    // The darts are 0.16 wide and 0.18 apart, so they stay visibly separate.
    for (const side of SIDES) add(true, "dart", dart(0.08, 0.46, 12), 0.09 * side);
  },
  spiral(add) {
    add(true, "spiral", hoop(0.2, 0.035, 28));
    for (let i = 0; i < 3; i++) {
      // 2.1 radians is close to a third of a turn. The satellites sit near (0.24, 0), (-0.12, 0.1)
      // and (-0.12, -0.1), on an ellipse half as high as it is wide.
      add(false, "satellite", ball(0.045, 8, 6), 0.24 * Math.cos(2.1 * i), 0.12 * Math.sin(2.1 * i));
    }
  },
  saw(add) {
    add(true, "blade", hoop(0.21, 0.045, 18));
    add(false, "cross", box(0.5, 0.045, 0.045));
  },
  missile(add) {
    add(true, "missile", rod(0.07, 0.11, 0.72, 16));
    // The pieces join end to end: the body spans z = -0.36 to 0.36, the nose goes on to 0.64 and
    // the nozzle back to -0.5. Changing one length means moving its neighbours.
    add(false, "nose", dart(0.11, 0.28, 16), 0, 0, 0.5);
    add(false, "nozzle", rod(0.09, 0.06, 0.14, 16), 0, 0, -0.43);
    for (const side of SIDES) {
      add(false, "side fin", box(0.035, 0.14, 0.22), 0.1 * side, 0, -0.28);
      add(false, "top fin", box(0.14, 0.035, 0.22), 0, 0.1 * side, -0.28);
    }
    // The cone is flipped to point backwards and starts inside the nozzle. Replacing the material
    // of this one mesh keeps the flame orange and leaves the shared main material as it is.
    add(true, "flame", () => dart(0.08, 0.28, 12)().rotateX(Math.PI), 0, 0, -0.58).material =
      getProjectileFxBasicMaterial(linearHex(0xff7a1a));
  },
  crystal(add) {
    add(true, "shard", () => new OctahedronGeometry(0.22).scale(0.75, 0.75, 1.45));
    // Slightly longer than the shard, whose half length is 0.22 * 1.45 = 0.319, so the rod's ends
    // show at 0.36.
    add(false, "glint", rod(0.025, 0.025, 0.72, 6));
  },
  pulse(add) {
    add(true, "pulse", ball(0.16, 16, 10));
    add(false, "streak", rod(0.04, 0.075, 0.72, 8), 0, 0, -0.18);
  },
};

export function createBossProjectileMesh({ projectileStyle, bossProfile }: EnemyRecord): Group {
  // An enemy without a boss profile has an empty style, which "??" would let through to a missing
  // entry in SHOTS.
  const style = projectileStyle || "pulse";
  const secondary = bossProfile?.secondary ?? 0xffffff;
  const danger = dangerGlow();
  const shot = new Group();
  // Set on the shot itself, outside the look that is built under the shared key.
  shot.userData.projectileStyle = style;
  // The key must name all that the builder reads: style, second colour and danger colour.
  return addSharedLook(shot, `boss ${style} ${secondary} ${danger}`, (look) => {
    // Solid colours: additive light would turn white over a bright deck.
    const main = getProjectileFxBasicMaterial(danger);
    const second = getProjectileFxBasicMaterial(linearHex(secondary));
    SHOTS[style]((isMain, name, build, x = 0, y = 0, z = 0) => {
      const part = new Mesh(getProjectileFxGeometry(`boss shot ${name}`, build), isMain ? main : second);
      part.renderOrder = DRAW_ORDER.hostileShot;
      part.position.set(x, y, z);
      look.add(part);
      return part;
    });
    addProjectileHalo(look, danger, 1.25, 0.9);
  });
}

/** Spins, tumbles or stretches the model for one step, depending on its style. */
export function tumbleBossShot(look: Object3D, { style, phase, life }: EnemyProjectileRecord): void {
  // A higher phase spins faster. In phase 1 this is 0.105, so a saw turns 0.168 radians per step.
  const spin = 0.08 + 0.025 * phase;
  // Turns add up from step to step, whereas the missile's length is set anew from its life and
  // stays within 0.92 to 1.08. Orb, split and pulse match no case and keep their pose.
  if (style === "rail") look.rotateY(0.02);
  else if (style === "flare" || style === "spiral") look.rotateX(0.7 * spin);
  else if (style === "saw") look.rotateY(1.6 * spin);
  else if (style === "crystal") look.rotateX(0.55 * spin).rotateY(0.4 * spin);
  else if (style === "missile") look.scale.z = 1 + 0.08 * Math.sin(0.3 * life);
}

exposeToConsole({ createBossProjectileMesh });
