/** The parts that tell one boss from another: each profile has one of ten rigs on its hull. */
import {
  BoxGeometry,
  type BufferGeometry,
  ConeGeometry,
  CylinderGeometry,
  type Group,
  Mesh,
  MeshBasicMaterial,
  SphereGeometry,
  TorusGeometry,
} from "three";
import { define, ops } from "../core/operations";
import type { BossRig } from "../core/tables";

/** Where a part sits, how it is turned and what moves it. */
interface Seat {
  at?: readonly [x: number, y: number, z: number];
  turn?: readonly [x: number, y: number, z: number];
  scale?: readonly [x: number, y: number, z: number];
  motion?: string;
}

/** The boss's three lights: its own colour, its second one, and its glass. */
type Light = "glow" | "secondary" | "glass";
/**
 * The builder is handed over uncalled, together with the name that stands for its shape.
 */
type AddPart = (light: Light, name: string, build: () => BufferGeometry, seat: Seat) => void;

const QUARTER = Math.PI / 2;
const SIDES = [-1, 1] as const;

/**
 * A cylinder stands along y; the quarter turn lays it along z with the narrow end, the muzzle,
 * towards +z. Seats count on that direction.
 */
const cannon = (length: number, radius: number) => () =>
  new CylinderGeometry(radius, 1.25 * radius, length, 12).rotateX(QUARTER);
const box = (x: number, y: number, z: number) => () => new BoxGeometry(x, y, z);
const ball = (radius: number) => () => new SphereGeometry(radius, 18, 12);
const ring = (radius: number, tube: number) => () => new TorusGeometry(radius, tube, 10, 44);
/**
 * The tip points to +z, as a cannon's muzzle does.
 */
const spike = (radius: number, length: number) => () => new ConeGeometry(radius, length, 12).rotateX(QUARTER);

function addWings(add: AddPart, width: number, depth: number, tilt: number): void {
  for (const side of SIDES) {
    // Width and depth belong in the name because the rigs ask for wings of different sizes; the
    // other names here stand for one shape each. Tilt only turns the part, so it stays out.
    add("glow", `wing ${width} ${depth}`, box(width, 0.05, depth), {
      at: [0.7 * side, -0.02, -0.04],
      turn: [0, 0, -tilt * side],
    });
  }
}

const RIGS: Readonly<Record<BossRig, (add: AddPart) => void>> = {
  broadside(add) {
    for (const side of SIDES) {
      for (const z of [-0.26, 0.22]) {
        add("glow", "broadside", cannon(0.72, 0.05), {
          at: [0.95 * side, 0.04, z],
          turn: [0, QUARTER * side, 0],
          motion: "recoil",
        });
      }
    }
  },
  halo(add) {
    // A torus stands upright in the xy plane; the quarter turn lays it flat around the hull.
    add("secondary", "halo", ring(0.88, 0.035), { at: [0, 0.02, 0], turn: [QUARTER, 0, 0], motion: "spin" });
    addWings(add, 0.9, 0.28, 0.28);
  },
  pods(add) {
    for (const side of SIDES) {
      add("secondary", "pod", ball(0.2), { at: [0.82 * side, 0.02, 0.14], scale: [0.82, 0.55, 1.5], motion: "bob" });
    }
    addWings(add, 0.72, 0.36, -0.22);
  },
  lance(add) {
    // Centred at z 0.98 with a length of 1.35, it reaches from about 0.3 to 1.65, well ahead of
    // the hull's middle.
    add("secondary", "lance", cannon(1.35, 0.05), { at: [0, 0.02, 0.98], motion: "pulse" });
    addWings(add, 0.72, 0.18, 0.12);
  },
  fangs(add) {
    for (const side of SIDES) {
      add("secondary", "fang", spike(0.08, 0.7), { at: [0.24 * side, 0.02, 0.86], motion: "recoil" });
    }
    addWings(add, 0.88, 0.26, -0.34);
  },
  vanes(add) {
    // Position and turn share one angle, which sets the vanes as the sides of an open square. At i
    // = 1 the vane sits at z 0.52 and its long side runs along x.
    for (let i = 0; i < 4; i++) {
      const turn = i * QUARTER;
      add("glow", "vane", box(0.08, 0.035, 0.72), {
        at: [0.52 * Math.cos(turn), 0.04, 0.52 * Math.sin(turn)],
        turn: [0, turn, 0],
        motion: "sweep",
      });
    }
  },
  disc(add) {
    for (const side of SIDES) {
      // Turned about y, the rings stand like wheels, with their axes along x.
      add("secondary", "disc", ring(0.33, 0.045), {
        at: [0.55 * side, 0.02, 0.02],
        turn: [0, QUARTER, 0],
        motion: "spinReverse",
      });
    }
  },
  missileRack(add) {
    for (const side of SIDES) {
      add("secondary", "rack", box(0.22, 0.16, 0.72), { at: [0.72 * side, -0.02, 0.1], motion: "bob" });
    }
  },
  carrier(add) {
    for (const x of [-0.62, 0, 0.62]) {
      add("glow", "hangar", box(0.34, 0.08, 0.56), { at: [x, -0.08, 0.2], motion: "pulse" });
    }
  },
  spines(add) {
    for (let i = -2; i <= 2; i++) {
      // The half turn is made in the geometry, so the tips point to -z without a turn in the seat.
      // The outermost spines sit at x ±0.48 and z -0.42, the middle one at z -0.18, which gives a
      // swept-back V.
      add("secondary", "spine", () => spike(0.055, 0.44)().rotateY(Math.PI), {
        at: [i * 0.24, 0.22, -0.18 - 0.12 * Math.abs(i)],
        motion: "bob",
      });
    }
  },
};

define("addBossRig", (look, profile) => {
  const light = (color: number, opacity: number) => new MeshBasicMaterial({ color, transparent: true, opacity });
  // Made anew on each call and shared by all parts of one light: a change to a material shows on
  // the whole light of this boss, and on no other boss. Glow and glass have the same colour but
  // stay separate.
  const lights: Record<Light, MeshBasicMaterial> = {
    glow: light(profile.accent, 0.78),
    secondary: light(profile.secondary, 0.66),
    glass: light(profile.accent, 0.82),
  };
  const add = (kind: Light, name: string, build: () => BufferGeometry, seat: Seat) =>
    place(look, new Mesh(ops.getProjectileFxGeometry(`boss ${name}`, build), lights[kind]), seat);

  // The core and two engines come before the rig and do not depend on it.
  add("glass", "core", ball(0.18), { at: [0, 0.34, 0.28], scale: [1.45, 0.58, 1], motion: "pulse" });
  for (const side of SIDES) {
    add("secondary", "engine", cannon(0.55, 0.06), { at: [0.48 * side, -0.12, -0.95], motion: "engine" });
  }
  // A profile whose rig has no entry at run time keeps just the core and engines instead of
  // throwing.
  RIGS[profile.rig]?.(add);
});

/**
 * What a seat leaves out keeps the mesh's defaults: the origin, no turn, scale 1 and no
 * bossAnimation mark.
 */
function place(look: Group, part: Mesh, { at, turn, scale, motion }: Seat): void {
  if (at) part.position.set(...at);
  if (turn) part.rotation.set(...turn);
  if (scale) part.scale.set(...scale);
  if (motion) part.userData.bossAnimation = motion;
  look.add(part);
}
