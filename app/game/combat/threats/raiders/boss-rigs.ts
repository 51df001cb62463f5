/**
 * The parts that make each boss recognizable: every boss profile puts one of ten rigs on its hull, made of dark metal
 * with lights in it.
 */
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferGeometry,
  CylinderGeometry,
  type Group,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  SphereGeometry,
  TorusGeometry,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { exposeToConsole } from "../../../core/console-names";
import { linearColor } from "../../../core/scene/linear-colour";
import type { BossProfile, BossRig } from "../../../core/tables";
import { getProjectileFxGeometry } from "../../../engine/effects/shared-materials";
import { constantAttribute } from "../../../engine/scene/model-geometry";
import { dangerGlow } from "../danger-colour";
import { moving, type PartMotion } from "./moving-parts";
import { spike } from "./role-marks";

/** Position, rotation and animation of a part. */
interface Mount {
  at: readonly [x: number, y: number, z: number];
  /**
   * Euler angles in radians. Without them the part keeps the orientation in which its geometry was
   * built.
   */
  turn?: readonly [x: number, y: number, z: number];
  /**
   * Without a motion the part stays fixed to the hull.
   */
  motion?: PartMotion;
  /** Its lights have the boss's second colour. */
  isSecond?: true;
}

/** A part's metal geometry, and that of the lights in it. */
type Shape = readonly [metal: BufferGeometry, light: BufferGeometry];
/**
 * The name becomes the key of the part's geometry, so one name must stand for one shape. Whatever
 * differs between parts of the same name, such as the side, belongs in the mount.
 */
type AddPart = (name: string, build: () => Shape, mount: Mount) => void;

const QUARTER = Math.PI / 2;
/**
 * Factors for x that mirror a part to both sides of the hull.
 */
const SIDES = [-1, 1] as const;

/**
 * A cylinder stands along y. The quarter turn brings its top to +z, so the first radius is the
 * front one.
 */
const rod = (front: number, back: number, length: number) =>
  new CylinderGeometry(front, back, length, 12).rotateX(QUARTER);
/**
 * The ring stands upright, with its hole facing along z. Rigs that need it flat or sideways turn
 * it.
 */
const hoop = (radius: number, tube: number) => new TorusGeometry(radius, tube, 8, 40);
/**
 * The pieces must have the same attributes and be all indexed or all non-indexed, or else
 * mergeGeometries returns null. Three's boxes, spheres, cylinders and tori are all indexed.
 */
const merged = (...pieces: BufferGeometry[]) => mergeGeometries(pieces);

/** A gun that points along +z: a thick breech, a barrel and a glowing muzzle. */
const cannon = (length: number, radius: number) => (): Shape => [
  merged(
    rod(radius, 1.25 * radius, length),
    rod(1.7 * radius, 2 * radius, 0.4 * length).translate(0, 0, -0.3 * length),
  ),
  merged(hoop(1.35 * radius, 0.4 * radius).translate(0, 0, 0.42 * length), hoop(1.9 * radius, 0.25 * radius)),
];

/** A blade with a glowing front edge. */
const blade = (width: number, depth: number, height: number) => (): Shape => [
  new BoxGeometry(width, height, depth),
  new BoxGeometry(width, 0.03, 0.035).translate(0, 0, depth / 2 + 0.01),
];

/**
 * A positive tilt lowers the wing tips and a negative one raises them, because the sign flips with
 * the side. The tilt is part of the mount, so the geometry's name needs only width and depth.
 */
function addWings(add: AddPart, width: number, depth: number, tilt: number): void {
  for (const side of SIDES) {
    add(`wing ${width} ${depth}`, blade(width, depth, 0.05), {
      at: [0.7 * side, -0.02, -0.04],
      turn: [0, 0, -tilt * side],
    });
  }
}

/**
 * The record type demands a rig for each BossRig, so a new rig name does not compile until it has
 * an entry here.
 */
const RIGS: Readonly<Record<BossRig, (add: AddPart) => void>> = {
  // Two guns per side. The turn swings the barrel from +z to the gun's own side, so it covers x =
  // 0.59 to 1.31 on the right.
  broadside(add) {
    for (const side of SIDES) {
      for (const z of [-0.26, 0.22]) {
        add("broadside", cannon(0.72, 0.05), {
          at: [0.95 * side, 0.04, z],
          turn: [0, QUARTER * side, 0],
          motion: "recoil",
        });
      }
    }
  },
  halo(add) {
    const halo = (): Shape => {
      // Eight lamps at steps of 45 degrees, centred on the metal ring's own circle. Their radius
      // of 0.045 exceeds the tube's 0.035, so they show on all sides of it.
      const lamps = Array.from({ length: 8 }, (_, i) =>
        new SphereGeometry(0.045, 8, 6).translate(0.88, 0, 0).rotateZ((i * Math.PI) / 4),
      );
      return [hoop(0.88, 0.035), merged(...lamps, hoop(0.82, 0.012))];
    };
    // The quarter turn around x lays the upright ring flat around the hull.
    add("halo", halo, { at: [0, 0.02, 0], turn: [QUARTER, 0, 0], motion: "spin", isSecond: true });
    addWings(add, 0.9, 0.28, 0.28);
  },
  pods(add) {
    // The stretched body ends at z = 0.2 * 1.5 = 0.3. The lamp in its nose reaches 0.26 + 0.06 =
    // 0.32 and so peeks out.
    const pod = (): Shape => [
      new SphereGeometry(0.2, 16, 10).scale(0.82, 0.55, 1.5),
      merged(
        hoop(0.16, 0.016).scale(1, 0.7, 1).translate(0, 0, 0.05),
        new SphereGeometry(0.06, 10, 8).translate(0, 0, 0.26),
      ),
    ];
    for (const side of SIDES) add("pod", pod, { at: [0.82 * side, 0.02, 0.14], motion: "bob", isSecond: true });
    addWings(add, 0.72, 0.36, -0.22);
  },
  lance(add) {
    // The barrel is 1.35 long and centred at 0.98, so it runs from z = 0.305 inside the hull's
    // outline to 1.655 in front.
    add("lance", cannon(1.35, 0.05), { at: [0, 0.02, 0.98], motion: "pulse", isSecond: true });
    addWings(add, 0.72, 0.18, 0.12);
  },
  fangs(add) {
    const fang = (): Shape => [spike(0.08, 0.7), spike(0.04, 0.35).translate(0, 0, 0.25)];
    for (const side of SIDES) add("fang", fang, { at: [0.24 * side, 0.02, 0.86], motion: "recoil", isSecond: true });
    addWings(add, 0.88, 0.26, -0.34);
  },
  vanes(add) {
    for (let i = 0; i < 4; i++) {
      // Position and rotation use the same angle, so each blade lies across the line to the
      // middle. Together the four form a square around the hull.
      const turn = i * QUARTER;
      add("vane", blade(0.08, 0.72, 0.035), {
        at: [0.52 * Math.cos(turn), 0.04, 0.52 * Math.sin(turn)],
        turn: [0, turn, 0],
        motion: "sweep",
      });
    }
  },
  disc(add) {
    const disc = (): Shape => [hoop(0.33, 0.045), hoop(0.27, 0.016)];
    for (const side of SIDES) {
      // Turned around y, the rings stand like wheels, with their axles along x.
      add("disc", disc, {
        at: [0.55 * side, 0.02, 0.02],
        turn: [0, QUARTER, 0],
        motion: "spinReverse",
        isSecond: true,
      });
    }
  },
  missileRack(add) {
    const rack = (): Shape => {
      // Two columns by two rows of tips, set just beyond the box's front face at z = 0.36.
      const tubes = [-0.05, 0.05].flatMap((x) => [-0.035, 0.035].map((y) => spike(0.03, 0.16).translate(x, y, 0.4)));
      return [new BoxGeometry(0.22, 0.16, 0.72), merged(...tubes)];
    };
    for (const side of SIDES) add("rack", rack, { at: [0.72 * side, -0.02, 0.1], motion: "bob", isSecond: true });
  },
  carrier(add) {
    // The light strips reach y = 0.055, above the hangar's top at 0.04. Flush strips would flicker
    // against the metal.
    const hangar = (): Shape => [
      new BoxGeometry(0.34, 0.08, 0.56),
      merged(...[-0.1, 0.1].map((x) => new BoxGeometry(0.03, 0.02, 0.5).translate(x, 0.045, 0))),
    ];
    for (const x of [-0.62, 0, 0.62]) add("hangar", hangar, { at: [x, -0.08, 0.2], motion: "pulse" });
  },
  spines(add) {
    const spine = (): Shape => [
      spike(0.055, 0.44).rotateY(Math.PI),
      spike(0.028, 0.22).rotateY(Math.PI).translate(0, 0, -0.18),
    ];
    for (let i = -2; i <= 2; i++) {
      // The row is swept back like an arrowhead: the middle spine is at z = -0.18, the next ones
      // at -0.3 and the outer ones at -0.42.
      add("spine", spine, { at: [0.24 * i, 0.22, -0.18 - 0.12 * Math.abs(i)], motion: "bob", isSecond: true });
    }
  },
};

/** Adds a boss's engines and the parts of its rig to its model. */
export function addBossRig(look: Group, profile: BossProfile): void {
  /** Set by the engines' animation, so that all lights in the second colour pulse with them. */
  const pulse: Opacity = { value: 1 };
  // The lamps of the main colour have a fixed brightness of their own, so they do not follow the
  // engines' pulse.
  const plating = metalWithLamps(profile.hull, profile.accent, { value: 0.78 });
  const second = metalWithLamps(profile.hull, profile.secondary, pulse);
  const add: AddPart = (name, build, mount) => {
    // All parts of one boss share two materials. The colours live there and not in the geometry,
    // so bosses with different colours can use the same shapes.
    const part = new Mesh(
      getProjectileFxGeometry(`boss ${name}`, () => mergeParts(...build())),
      mount.isSecond ? second : plating,
    );
    place(look, part, mount);
  };
  add("bridge", () => [new SphereGeometry(0.18, 18, 12).scale(1.45, 0.58, 1), hoop(0.2, 0.02).rotateX(QUARTER)], {
    at: [0, 0.34, 0.28],
    motion: "pulse",
  });
  RIGS[profile.rig](add);

  const flame = new MeshBasicMaterial({
    color: dangerGlow(), // blue flames would look like those of the player's ship
    transparent: true,
    depthWrite: false,
    blending: AdditiveBlending,
  });
  // The flame carries the very object that the second material reads. An animation must change its
  // value, since putting another object here would cut the link to the lamps.
  flame.userData.lamps = pulse;
  for (const side of SIDES) {
    // This key equals the one that a rig part named "engine" would get, so no rig may use that
    // name.
    const fire = getProjectileFxGeometry("boss engine", () => spike(0.075, 0.55).rotateY(Math.PI));
    place(look, new Mesh(fire, flame), { at: [0.48 * side, -0.12, -0.95], motion: "engine" });
  }
}

/** Merges both into one geometry. Its vertex colour is white for metal and black for lights. */
function mergeParts(metal: BufferGeometry, light: BufferGeometry): BufferGeometry {
  // One colour entry per vertex, as the merge below needs the attribute on both pieces.
  const shaded = (piece: BufferGeometry, shade: number) =>
    piece.setAttribute("color", constantAttribute([shade, shade, shade], piece.getAttribute("position").count));
  return mergeGeometries([shaded(metal, 1), shaded(light, 0)]);
}

interface Opacity {
  value: number;
}

function metalWithLamps(metal: number, light: number, lampOpacity: Opacity): MeshStandardMaterial {
  // Low metalness: a mirror-like hull would reflect the dark deck and look black.
  const material = new MeshStandardMaterial({ metalness: 0.3, roughness: 0.42, vertexColors: true });
  // The vertex colour multiplies this one, so the black vertices of the lights reflect nothing and
  // show only their own glow.
  material.color.set(metal).multiplyScalar(1.2);
  const lamp = { value: linearColor(light).multiplyScalar(1.75) };
  material.onBeforeCompile = (shader) => {
    // The shader receives the objects themselves, not copies of their numbers. A later change of
    // lampOpacity.value therefore shows without compiling again.
    Object.assign(shader.uniforms, { lamp, lampOpacity });
    // "$&" keeps the first include and adds the declarations after it. The second include is
    // replaced, so this material ignores emissive maps. Metal has vColor.r = 1 and gets no glow,
    // while lights have 0 and get all of it. If three renamed an include, the replacement would
    // silently do nothing.
    shader.fragmentShader = shader.fragmentShader
      .replace("#include <common>", "$&\nuniform vec3 lamp;\nuniform float lampOpacity;")
      .replace("#include <emissivemap_fragment>", "totalEmissiveRadiance += lamp * lampOpacity * (1.0 - vColor.r);");
  };
  return material;
}

function place(look: Group, part: Mesh, { at, turn, motion }: Mount): void {
  part.position.set(...at);
  if (turn) part.rotation.set(...turn);
  if (motion) moving(part, motion);
  look.add(part);
}

exposeToConsole({ addBossRig });
