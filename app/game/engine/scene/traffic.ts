/** Distant ships that cross the view on their own business. */
import { Group, type Material, type Mesh } from "three";
import { services } from "../../core/services";
import { random, randomBetween, randomOf } from "../../core/values/random";
import { keepAlive, keepTreeAlive } from "./shared-marks";

const HULLS = ["void", "miner", "knight", "spark", "phantom", "lunar"];
const ACCENTS = [0x9fd0ff, 0xffd166, 0x7dffcf, 0xff9b6a];
/** Beyond this they are gone. */
const LIMIT = 180;

interface Ship {
  hull: Group;
  /** Units a second, with its direction. */
  speed: number;
}

export interface Traffic {
  group: Group;
  readonly ships: readonly Ship[];
  /** Moves the ships by `dt` seconds and keeps as many flying as wanted. */
  fly(t: number, dt: number, wanted: number): void;
}

export function createTraffic(): Traffic {
  const group = new Group();
  const ships: Ship[] = [];
  return {
    group,
    ships,
    fly(t, dt, wanted) {
      if (ships.length < wanted) {
        const ship = launch(ships.length === 0);
        if (ship) {
          ships.push(ship);
          group.add(ship.hull);
        }
      }
      for (let i = ships.length - 1; i >= 0; i--) {
        const { hull, speed } = ships[i] as Ship;
        hull.position.x += speed * dt;
        hull.position.y += 0.6 * dt * Math.sin(0.4 * t + i);
        if (Math.abs(hull.position.x) <= LIMIT && ships.length <= wanted) continue;
        group.remove(hull);
        ships.splice(i, 1);
      }
    },
  };
}

/** The first ship of an empty sky is already on its way; later ones come in from the side. */
function launch(first: boolean): Ship | null {
  const models = services.virizaHdShips;
  if (!models?.hasModel("void")) return null;
  const hull = models.createHostile(randomOf(HULLS), 3 + 3 * random(), randomOf(ACCENTS));
  if (!hull) return null;
  hull.traverse((node) => {
    const mesh = node as Mesh;
    if (!mesh.material) return;
    mesh.material = Array.isArray(mesh.material) ? mesh.material.map(clearOfFog) : clearOfFog(mesh.material);
    mesh.castShadow = mesh.receiveShadow = false;
  });
  keepTreeAlive(hull);
  const way = random() < 0.5 ? 1 : -1;
  hull.position.set(first ? randomBetween(-140, 140) : -170 * way, randomBetween(-32, -6), randomBetween(-195, -135));
  hull.rotation.set(0, (way * Math.PI) / 2, randomBetween(-0.1, 0.1));
  return { hull, speed: way * randomBetween(5, 12) };
}

const clearCopies = new Map<string, Material>();

/** So far out the sector's fog would swallow them. One copy serves all ships of a material. */
function clearOfFog(material: Material): Material {
  let copy = clearCopies.get(material.uuid);
  if (!copy) {
    const { onBeforeCompile, customProgramCacheKey } = material;
    copy = keepAlive(Object.assign(material.clone(), { fog: false, onBeforeCompile, customProgramCacheKey }));
    clearCopies.set(material.uuid, copy);
  }
  return copy;
}
