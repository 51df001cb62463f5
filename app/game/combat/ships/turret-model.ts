/**
 * The guns that ships and decks carry: a foot, a head that turns on it, and barrels in the head that slide back. Each of
 * the three is one draw. From level 10 and from level 25 on a gun is larger, glows brighter and wears rings of light.
 */
import { type BufferGeometry, Group, Mesh, type MeshStandardMaterial, TorusGeometry, Vector3 } from "three";
import { keepAlive } from "../../engine/scene/shared-marks";
import { bakeSpec } from "./bake";
import { coated, coatMaterial } from "./coat";
import type { Surface } from "./design";
import { type TurretDesign, WEAPONS3D } from "./designs/turrets";

/** What whoever aims and fires a turret needs to know; it stands under `turret` in the model's user data. */
export interface Turret {
  weaponId: string;
  tier: number;
  /** Turns to aim. */
  head: Group;
  /** Slides back in the head when it fires. */
  barrel: Group;
  spec: TurretDesign;
  /** Mouths of the barrels in the head's frame, in the order in which they fire. */
  muzzles: Vector3[];
  accent: number;
  /** 0 to 1. */
  recoil: number;
  /** How many barrels have fired. */
  next: number;
}

const SIZE = 1.55;
/** How much brighter the lamps are, by tier. */
const GLOWS = [1, 1.25, 1.6];
const UNKNOWN: Surface = [0x888888, 0.3, 0.4, "plain"];

interface Shapes {
  head: BufferGeometry;
  barrel: BufferGeometry;
  /** By tier: the rings belong to the foot. */
  feet: BufferGeometry[];
}

const shapes = new Map<string, Shapes>();

function shapesOf(id: string, { materials, parts }: TurretDesign, accent: number): Shapes {
  let known = shapes.get(id);
  if (known) return known;
  const { base, geos, barrel } = bakeSpec({ parts });
  const coat = (group: ReadonlyMap<string, BufferGeometry>) =>
    [...group].map(([key, shape]) => [shape, materials[key] ?? UNKNOWN] as const);
  const rings = GLOWS.slice(1).map((_, i) => {
    const ring = new TorusGeometry(0.18 + 0.045 * i, 0.012, 6, 40)
      .rotateX(Math.PI / 2)
      .translate(0, 0.01 + 0.012 * i, 0);
    return [ring, [accent, 0, 0.4, "neon"]] as const;
  });
  known = {
    head: keepAlive(coated(coat(geos))),
    barrel: keepAlive(coated(coat(barrel))),
    feet: GLOWS.map((_, tier) => keepAlive(coated([...coat(base), ...rings.slice(0, tier)]))),
  };
  shapes.set(id, known);
  return known;
}

const accentOf = ({ materials }: TurretDesign) =>
  Object.values(materials).find(([, , , kind]) => kind === "neon")?.[0] ?? 0x49f5ff;

function part(shape: BufferGeometry, material: MeshStandardMaterial): Mesh {
  const mesh = new Mesh(shape, material);
  mesh.userData.disposeGeometry = false;
  return mesh;
}

/** A gun at a tier from 0 to 2; one that has no design looks like the first. Its material is its own. */
export function buildTurret(weaponId: string, tier = 0): Group {
  const id = weaponId in WEAPONS3D ? weaponId : "pulse";
  const spec = WEAPONS3D[id] as TurretDesign;
  const accent = accentOf(spec);
  const { head: body, barrel: barrels, feet } = shapesOf(id, spec, accent);
  const step = Math.min(2, Math.max(0, tier));
  const material = coatMaterial(accent, GLOWS[step]);

  const barrel = new Group().add(part(barrels, material));
  barrel.name = "virizaTurretBarrel";
  const head = new Group().add(part(body, material), barrel);
  head.name = "virizaTurretHead";
  const turret = new Group().add(part(feet[step] as BufferGeometry, material), head);
  turret.name = "virizaTurret";
  turret.scale.setScalar(SIZE * (1 + 0.1 * tier));
  const muzzles = spec.muzzles.map((place) => new Vector3(...place));
  turret.userData.turret = {
    weaponId,
    tier,
    head,
    barrel,
    spec,
    muzzles,
    accent,
    recoil: 0,
    next: 0,
  } satisfies Turret;
  return turret;
}
