/** The plain ship that flies when a hull cannot be baked: a dart with wings, a canopy and two flames. */
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferGeometry,
  ConeGeometry,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  SphereGeometry,
} from "three";
import { define } from "../core/operations";
import { run } from "../core/run";
import type { CosmeticRow, HeroRow } from "../core/tables";
import { lightOf, paint } from "./materials";

declare module "../core/operations" {
  interface Operations {
    /** Moves the parts of a plain ship; a drawn hull has its own pose. */
    updateHeroShipAnimation(now: number, hero: HeroRow): void;
  }
}

/** By character, in ship radii: the canopy's breadth, height and length, the engines' distance from the middle, the wings' span. */
const STYLES: Readonly<Record<string, readonly [number, number, number, number, number]>> = {
  heavy: [0.72, 0.32, 1.05, 0.84, 1.1],
  dart: [0.5, 0.24, 1.28, 0.38, 1.1],
  industrial: [0.64, 0.34, 0.86, 0.78, 0.9],
  stealth: [0.42, 0.22, 1.18, 0.62, 1.24],
};
const PLAIN_STYLE = [0.58, 0.28, 1, 0.56, 0.9] as const;

let flames: Mesh[] = [];

/** A plain ship in the pilot's colours; the classic look keeps the hull's own. */
export function buildClassicRig(hero: HeroRow, cosmetic: CosmeticRow): Group {
  const r = hero.radius;
  const [width, height, length, spread, span] = STYLES[hero.animationStyle] ?? PLAIN_STYLE;
  const rig = new Group();
  rig.name = "classicShip";
  const add = (shape: BufferGeometry, look: Material, x: number, y: number, z: number, role: string) => {
    const mesh = new Mesh(shape, look);
    mesh.position.set(x * r, y * r, z * r);
    mesh.userData.shipColorPart = role;
    rig.add(mesh);
    return mesh;
  };
  const color = cosmetic.id === "default" ? hero.color : cosmetic.color;
  const glow = { color: lightOf(cosmetic.color), transparent: true, depthWrite: false };
  const plating = new MeshStandardMaterial({
    color: paint(color),
    emissive: lightOf(cosmetic.color),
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
    color: lightOf(cosmetic.accent),
    opacity: 0.5,
    blending: AdditiveBlending,
  });
  flames = [];
  for (const side of [1, -1]) {
    const blade = add(new BoxGeometry(span * r, 0.08 * r, 0.5 * r), wing, side * 0.72, 0.75, -0.35, "wings");
    blade.rotation.set(0, side * 0.45, side * -0.1);
    const flame = add(
      new ConeGeometry(0.16 * r, r, 14).rotateX(-Math.PI / 2),
      fire,
      side * spread * 0.6,
      0.75,
      -1.5,
      "trail",
    );
    flames.push(flame);
  }
  return rig;
}

define("updateHeroShipAnimation", (now) => {
  const thrust = Math.min(1, run.playerVelocity.length() / 0.18);
  for (const flame of flames) flame.scale.z = 1 + thrust * 1.15 + Math.max(0, Math.sin(now * 0.0045)) * 0.18;
});
