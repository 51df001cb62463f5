/** The simple fallback ship for when a hull's model isn't available: a dart with wings, a canopy and two flames. */
import {
  AdditiveBlending,
  type BufferGeometry,
  ConeGeometry,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  SphereGeometry,
} from "three";
import { exposeToConsole } from "../../core/console-names";
import { linearColor } from "../../core/scene/linear-colour";
import { run } from "../../core/state/run";
import type { CosmeticRow, HeroRow } from "../../core/tables";
import { paint } from "./materials";

/**
 * Proportions by the hero's `animationStyle`, in ship radii. `engines` is the distance of each engine from the middle.
 */
type Style = readonly [canopyWidth: number, canopyHeight: number, canopyLength: number, engines: number, span: number];
const STYLES: Readonly<Record<string, Style>> = {
  heavy: [0.72, 0.32, 1.05, 0.84, 1.1],
  dart: [0.5, 0.24, 1.28, 0.38, 1.1],
  industrial: [0.64, 0.34, 0.86, 0.78, 0.9],
  stealth: [0.42, 0.22, 1.18, 0.62, 1.24],
};
const DEFAULT_STYLE: Style = [0.58, 0.28, 1, 0.56, 0.9];

/** Adds a part at a position in ship radii. `role` is the paint role that colours it, if any. */
type AddPart = (shape: BufferGeometry, look: Material, x: number, y: number, z: number, role: string) => Mesh;

let flames: Mesh[] = [];

/** Builds the ship in the colours of the equipped engine look, or in its own with the default look. */
export function buildClassicRig(hero: HeroRow, cosmetic: CosmeticRow): Group {
  const r = hero.radius;
  const [width, height, length, spread, span] = STYLES[hero.animationStyle] ?? DEFAULT_STYLE;
  const rig = new Group();
  rig.name = "classicShip";
  const add: AddPart = (shape, look, x, y, z, role) => {
    const mesh = new Mesh(shape, look);
    mesh.position.set(x * r, y * r, z * r);
    mesh.userData.shipColorPart = role;
    rig.add(mesh);
    return mesh;
  };
  const color = cosmetic.id === "default" ? hero.color : cosmetic.color;
  const glow = { color: linearColor(cosmetic.color), transparent: true, depthWrite: false };
  const plating = new MeshStandardMaterial({
    color: paint(color),
    emissive: linearColor(cosmetic.color),
    emissiveIntensity: 0.24,
    metalness: 0.62,
    roughness: 0.2,
  });
  const wing = new MeshStandardMaterial({ color: paint(hero.accent), metalness: 0.42, roughness: 0.2 });

  const body = add(new ConeGeometry(0.55 * r, 2.6 * r, 6).rotateX(Math.PI / 2), plating, 0, 0.8, 0.1, "frame");
  body.scale.y = 0.6;
  body.castShadow = true;
  add(new SphereGeometry(0.34 * r, 20, 12), new MeshBasicMaterial({ ...glow, opacity: 0.78 }), 0, 1, 0.2, "").scale.set(
    width,
    height,
    length,
  );
  const fire = new MeshBasicMaterial({
    ...glow,
    color: linearColor(cosmetic.accent),
    opacity: 0.5,
    blending: AdditiveBlending,
  });
  const wings = add(new ConeGeometry(1.25 * span * r, 1.7 * r, 4).rotateX(Math.PI / 2), wing, 0, 0.74, -0.3, "wings");
  wings.scale.y = 0.07;
  flames = [];
  for (const side of [1, -1]) {
    const flame = add(
      new ConeGeometry(0.16 * r, r, 14).rotateX(-Math.PI / 2),
      fire,
      side * spread,
      0.75,
      -1.5,
      "trail",
    );
    flames.push(flame);
  }
  addEngineLook(cosmetic, r, add);
  return rig;
}

/** Adds the engine look's own parts: two fins, a ring of small lights, a crown, or by default a lamp on the nose. */
function addEngineLook({ trail, color, accent }: CosmeticRow, r: number, add: AddPart): void {
  const look = (light: number, opacity: number) =>
    new MeshBasicMaterial({ color: linearColor(light), transparent: true, opacity });
  if (trail === "twin") {
    const fin = new ConeGeometry(0.09, 0.58, 12).rotateX(-Math.PI / 2);
    for (const side of [-0.62, 0.62]) add(fin, look(color, 0.52), side, 0.9, -0.58 / r, "trail");
  } else if (trail === "ring") {
    const bead = new SphereGeometry(0.07 * r, 8, 6).scale(1, 1.8, 1);
    const light = look(color, 0.62);
    for (let angle = 0; angle < 6; angle += Math.PI / 4) {
      add(bead, light, 1.25 * Math.cos(angle), 0.86, 1.25 * Math.sin(angle), "");
    }
  } else if (trail === "crown") {
    const spike = new ConeGeometry(0.055, 0.32, 8).rotateX(-0.1);
    const light = look(accent, 0.8);
    for (let i = -2; i <= 2; i++) add(spike, light, 0.28 * i, 1.4, -0.35, "");
  } else {
    add(new SphereGeometry(0.16 * r, 12, 8), look(color, 0.62), 0, 1.15, 0.55, "");
  }
}

/** Animates the flames of this fallback ship. The regular hulls are animated in ship-pose.ts and reactors.ts. */
export function updateHeroShipAnimation(now: number): void {
  const thrust = Math.min(1, run.playerVelocity.length() / 0.18);
  for (const flame of flames) flame.scale.z = 1 + thrust * 1.15 + Math.max(0, Math.sin(now * 0.0045)) * 0.18;
}

exposeToConsole({ updateHeroShipAnimation });
