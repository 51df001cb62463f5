/** Distant ships that fly past in the background. */
import { type BufferGeometry, Color, Group, type Material, type Mesh } from "three";
import { services } from "../../core/services";
import type { HeroId } from "../../core/tables";
import { random, randomBetween, randomOf } from "../../core/values/random";
import { keepAlive, keepTreeAlive } from "./shared-resources";
import { simplify } from "./simplify";

const HULLS: readonly HeroId[] = ["void", "miner", "knight", "spark", "phantom", "lunar"];
const ACCENTS = [0x9fd0ff, 0xffd166, 0x7dffcf, 0xff9b6a];
const EDGE = new Color(0xdfe8f0);

/** Ships are removed beyond this distance to either side. */
const MAX_DISTANCE = 180;

interface Ship {
  hull: Group;
  /** Along the x axis, in units per second; negative to the left. */
  speed: number;
}

export interface Traffic {
  group: Group;
  readonly ships: readonly Ship[];
  /** Moves the ships by `dt` seconds, and adds or removes ships until there are `wanted` of them. */
  update(t: number, dt: number, wanted: number): void;
}

export function createTraffic(): Traffic {
  const group = new Group();
  const ships: Ship[] = [];
  return {
    group,
    ships,
    update(t, dt, wanted) {
      if (ships.length < wanted) {
        const ship = spawnShip(ships.length === 0);
        if (ship) {
          ships.push(ship);
          group.add(ship.hull);
        }
      }
      for (let i = ships.length - 1; i >= 0; i--) {
        const { hull, speed } = ships[i] as Ship;
        hull.position.x += speed * dt;
        hull.position.y += 0.6 * dt * Math.sin(0.4 * t + i);
        if (Math.abs(hull.position.x) <= MAX_DISTANCE && ships.length <= wanted) continue;
        group.remove(hull);
        ships.splice(i, 1);
      }
    },
  };
}

/** The first ship starts in view, all others at the side. Returns null while the ship models are loading. */
function spawnShip(first: boolean): Ship | null {
  const models = services.virizaHdShips;
  if (!models?.hasModel("void")) return null;
  const hull = models.createHostile(randomOf(HULLS), 3 + 3 * random(), randomOf(ACCENTS));
  if (!hull) return null;
  hull.traverse((node) => {
    const mesh = node as Mesh;
    if (!mesh.material) return;
    mesh.geometry = distantShape(mesh.geometry);
    mesh.material = Array.isArray(mesh.material) ? mesh.material.map(peaceful) : peaceful(mesh.material);
    mesh.castShadow = mesh.receiveShadow = false;
  });
  keepTreeAlive(hull);
  const direction = random() < 0.5 ? 1 : -1;
  hull.position.set(
    first ? randomBetween(-140, 140) : -170 * direction,
    randomBetween(-32, -6),
    randomBetween(-195, -135),
  );
  hull.rotation.set(0, (direction * Math.PI) / 2, randomBetween(-0.1, 0.1));
  return { hull, speed: direction * randomBetween(5, 12) };
}

const distantShapes = new Map<BufferGeometry, BufferGeometry>();

/** Returns a coarse copy of a hull that is only some pixels long. Each hull is copied only once. */
function distantShape(hull: BufferGeometry): BufferGeometry {
  const shape = distantShapes.get(hull) ?? simplify(hull, 32);
  distantShapes.set(hull, shape);
  return shape;
}

const peacefulMaterials = new Map<string, Material>();

/**
 * Returns a copy of a material without fog, which would hide ships at this distance, and without the red edge that marks
 * enemies. Each material is copied only once.
 */
function peaceful(material: Material): Material {
  let copy = peacefulMaterials.get(material.uuid);
  if (!copy) {
    copy = keepAlive(Object.assign(material.clone(), { fog: false }));
    copy.onBeforeCompile = (shader, renderer) => {
      material.onBeforeCompile(shader, renderer);
      if (shader.uniforms.edge) shader.uniforms.edge = { value: EDGE };
    };
    copy.customProgramCacheKey = () => material.customProgramCacheKey();
    peacefulMaterials.set(material.uuid, copy);
  }
  return copy;
}
