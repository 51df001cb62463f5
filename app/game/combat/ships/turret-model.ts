/**
 * Builds the turrets of ships and of the carrier: a base, a head that turns on it, and barrels that recoil, with one
 * draw call each. At gun level 10 and again at level 25 a turret gets larger and brighter, and another ring of light.
 */
import { type BufferGeometry, Group, Mesh, type MeshStandardMaterial, TorusGeometry, Vector3 } from "three";
import { toWeaponId } from "../../core/tables";
import { getOrCreate } from "../../core/values/maps";
import { keepAlive } from "../../engine/scene/shared-resources";
import { bakeSpec } from "./bake";
import type { Surface } from "./design";
import { type TurretDesign, WEAPONS3D } from "./designs/turrets";
import { mergedPartsMaterial, mergeParts } from "./merged-parts";

/** The state of a turret, stored as `userData.turret` of its model. */
export interface Turret {
  weaponId: string;
  tier: number;
  /** Rotates to aim. */
  head: Group;
  /** Slides back when it fires. */
  barrel: Group;
  spec: TurretDesign;
  /** Where shots leave the barrels, in the head's local space and in firing order. */
  muzzles: Vector3[];
  accent: number;
  /** 0 to 1. */
  recoil: number;
  /** Number of shots so far: the barrels take turns. */
  next: number;
}

const SIZE = 1.55;
/** Brightness of the lamps by tier. */
const GLOWS = [1, 1.25, 1.6];
const FALLBACK_SURFACE: Surface = [0x888888, 0.3, 0.4, "plain"];

interface Shapes {
  head: BufferGeometry;
  barrel: BufferGeometry;
  /** By tier, because the rings of light are part of the base. */
  bases: BufferGeometry[];
}

const shapes = new Map<string, Shapes>();

function buildShapes({ materials, parts }: TurretDesign, accent: number): Shapes {
  const { base, geos, barrel } = bakeSpec({ parts });
  const withSurfaces = (group: ReadonlyMap<string, BufferGeometry>) =>
    [...group].map(([key, shape]) => [shape, materials[key] ?? FALLBACK_SURFACE] as const);
  const rings = GLOWS.slice(1).map((_, i) => {
    const ring = new TorusGeometry(0.18 + 0.045 * i, 0.012, 6, 40)
      .rotateX(Math.PI / 2)
      .translate(0, 0.01 + 0.012 * i, 0);
    return [ring, [accent, 0, 0.4, "neon"]] as const;
  });
  return {
    head: keepAlive(mergeParts(withSurfaces(geos))),
    barrel: keepAlive(mergeParts(withSurfaces(barrel))),
    bases: GLOWS.map((_, tier) => keepAlive(mergeParts([...withSurfaces(base), ...rings.slice(0, tier)]))),
  };
}

const accentOf = ({ materials }: TurretDesign) =>
  Object.values(materials).find(([, , , kind]) => kind === "neon")?.[0] ?? 0x49f5ff;

function part(shape: BufferGeometry, material: MeshStandardMaterial): Mesh {
  const mesh = new Mesh(shape, material);
  mesh.userData.disposeGeometry = false;
  return mesh;
}

/** Builds a gun's turret with its own material; `tier` is 0 to 2. Unknown guns look like the Pulse Blaster. */
export function buildTurret(weaponId: string, tier = 0): Group {
  const id = toWeaponId(weaponId);
  const spec = WEAPONS3D[id];
  const accent = accentOf(spec);
  const { head: body, barrel: barrels, bases } = getOrCreate(shapes, id, () => buildShapes(spec, accent));
  const step = Math.min(2, Math.max(0, tier));
  const material = mergedPartsMaterial(accent, GLOWS[step]);

  const barrel = new Group().add(part(barrels, material));
  barrel.name = "virizaTurretBarrel";
  const head = new Group().add(part(body, material), barrel);
  head.name = "virizaTurretHead";
  const turret = new Group().add(part(bases[step] as BufferGeometry, material), head);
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
