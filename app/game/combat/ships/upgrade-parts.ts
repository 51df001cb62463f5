/** Every upgrade that the pilot has bought for a ship is a part of its hull that one can see, and so is an engine look. */
import {
  AdditiveBlending,
  CapsuleGeometry,
  CylinderGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  OctahedronGeometry,
  SphereGeometry,
  TorusGeometry,
} from "three";
import { ops } from "../../core/operations";
import { lightOf } from "../../core/scene/light-colour";
import { getUnlockedShipSkills } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { disposeObject3D } from "../../engine/scene/disposal";
import { keepAlive } from "../../engine/scene/shared-marks";
import { type Coat, coated, coatMaterial } from "./coat";
import { ENGINE_LOOKS } from "./engine-looks";
import { hasFineLooks } from "./fine-looks";
import { once } from "./flame-looks";
import { type Build, glowOn, halo, type Move, solid } from "./hull-extras";
import { addRim } from "./rim-light";
import { makeShape } from "./shapes";
import { paintShip } from "./ship-colours";
import type { ShipTemplate } from "./ship-template";

const MAST: Coat = [0x2a313d, 0.6, 0.35, "plain"];
const POD: Coat = [0x343c48, 0.55, 0.38, "hull"];
const DRONE: Coat = [0xd4dbe6, 0.6, 0.3, "hull"];

const ring = once(() => keepAlive(coated([[new TorusGeometry(1, 0.16, 8, 28), "accent"]])));
const orb = (size: number) => new SphereGeometry(size, 12, 10);

/** By upgrade; what moves answers with how. */
const PARTS: Readonly<Record<string, (build: Build) => Move | undefined>> = {
  /** Rings round each nozzle, the outer ones pulsing. */
  reactor(build) {
    const { template, unit, still, group } = build;
    const nozzles = template.engines.map(({ position, radius }) => ({ position, r: radius || 0.05 * unit }));
    for (const { position, r } of nozzles) {
      const inner = new TorusGeometry(1.05 * r, 0.168 * r, 8, 28);
      still.push([inner.translate(position.x, position.y, position.z - 0.9 * r), "accent"]);
    }
    const pulses = nozzles.map(({ position, r }) => {
      const pulse = solid(ring(), build, "dvUpReactorRing");
      pulse.userData.disposeGeometry = false;
      pulse.position.copy(position).z -= 0.35 * r;
      group.add(pulse);
      return { pulse, r };
    });
    return (t) => {
      for (const { pulse, r } of pulses) pulse.scale.setScalar(1.35 * r * (1 + 0.06 * Math.sin(9 * t + r)));
    };
  },

  /** A mast with a blinking lamp. */
  autocast(build) {
    const { unit, height, length, still, group } = build;
    const mast = new CylinderGeometry(0.012 * unit, 0.012 * unit, 1.4 * height, 8);
    still.push([mast.translate(0, 1.2 * height, -0.12 * length), MAST]);
    still.push([orb(0.035 * unit).translate(0, 1.95 * height, -0.12 * length), "accent"]);
    const lamp = glowOn(group, build, 0.9, 0.22 * unit);
    lamp.position.set(0, 1.95 * height, -0.12 * length);
    return (t) => {
      lamp.material.opacity = (1.6 * t) % 1 < 0.18 ? 1 : 0.15;
    };
  },

  /** Pods of armour on both sides. */
  survival({ unit, width, height, length, still }) {
    for (const side of [-1, 1]) {
      const pod = new CapsuleGeometry(1, 2.2, 4, 10).scale(0.045 * unit, 0.075 * unit, 0.045 * unit);
      still.push([pod.rotateX(Math.PI / 2).translate(side * 0.33 * width, -0.05 * height, -0.04 * length), POD]);
      const stripe = makeShape("box", [0.012 * unit, 0.012 * unit, 0.2 * unit]);
      still.push([stripe.translate(side * (0.33 * width + 0.042 * unit), -0.02 * height, -0.04 * length), "accent"]);
    }
    return undefined;
  },

  /** A drone that circles the ship. */
  carrier(build) {
    const { unit, height, group } = build;
    const drone = new Group();
    drone.name = "dvUpDrone";
    const eye = orb(0.022 * unit).translate(0, 0, 0.04 * unit);
    drone.add(
      solid(
        coated([
          [new OctahedronGeometry(0.05 * unit), DRONE],
          [eye, "accent"],
        ]),
        build,
        "dvUpDroneBody",
      ),
    );
    glowOn(drone, build, 0.7, 0.16 * unit).material.opacity = 0.7;
    group.add(drone);
    return (t) => {
      const angle = 1.7 * t;
      const rise = 0.9 * height + 0.25 * height * Math.sin(3.1 * t);
      drone.position.set(0.62 * unit * Math.cos(angle), rise, 0.62 * unit * Math.sin(angle));
      drone.rotation.y = -angle;
    };
  },

  /** A ring of light below the ship; it breathes once the ship has everything. */
  mastery({ unit, height, group, isComplete }) {
    const light = new MeshBasicMaterial({
      color: lightOf(0xffb020),
      toneMapped: false,
      transparent: true,
      opacity: 0.42,
      depthWrite: false,
      blending: AdditiveBlending,
    });
    const mesh = new Mesh(halo(), light);
    mesh.name = "dvUpHalo";
    mesh.userData.disposeGeometry = false;
    mesh.position.y = -0.55 * height;
    mesh.scale.setScalar(0.5 * unit);
    group.add(mesh);
    return (t) => {
      mesh.rotation.y = 0.6 * t;
      if (!isComplete) return;
      light.opacity = 0.38 + 0.2 * Math.sin(3 * t);
      mesh.scale.setScalar(unit * (0.5 + 0.025 * Math.sin(3 * t)));
    };
  },
};

/** Puts the parts of the owned upgrades and of the pilot's engine look on a ship, in place of those that it wears. `accent` is its engines' own colour. */
export function decorate(ship: Group, template: ShipTemplate, owned: readonly string[], accent: number): Group {
  const old = ship.children.find((child) => child.userData.dvUpgrades);
  if (old) {
    ship.remove(old);
    disposeObject3D(old);
  }
  const group = new Group();
  group.name = "dvUpgradeParts";
  group.userData = { dvUpgrades: true, sig: [...new Set(owned)].sort().join(",") };
  ship.add(group);

  const [width, height, length] = template.size;
  const build: Build = {
    template,
    width,
    height,
    length,
    unit: Math.max(width, length),
    still: [],
    group,
    material: coatMaterial(accent),
    accent,
    isComplete: owned.length >= 5,
  };
  const moves = Object.entries(PARTS).flatMap(([id, add]) => (owned.includes(id) && add(build)) || []);
  moves.push(...(ENGINE_LOOKS[ops.getCosmetic().trail]?.(build) ?? []));
  if (build.still.length > 0) group.add(solid(coated(build.still), build, "dvUpgradeBody"));
  group.userData.update = (seconds: number) => {
    for (const move of moves) move(seconds);
  };
  group.userData.update(0);
  paintShip(group);
  return group;
}

/** Moves what a ship wears; `seconds` count up. */
export function moveUpgrades(ship: Group, seconds: number): void {
  for (const child of ship.children)
    if (child.userData.dvUpgrades) (child.userData.update as Move | undefined)?.(seconds);
}

/** What the pilot's hull is decorated with, and how long it has flown so, in seconds. */
const worn = { hull: null as Group | null, skills: null as unknown, time: 0 };

/** Keeps the parts of the pilot's hull in step with what is owned, and moves them. */
export function updateUpgrades(hull: Group, heroId: string, seconds: number): void {
  if (hull !== worn.hull || progress.shipSkills !== worn.skills) {
    const owned = getUnlockedShipSkills(heroId);
    const group = decorate(hull, hull.userData.hdTemplate as ShipTemplate, owned, hull.userData.engineColor);
    if (hasFineLooks) addRim(group);
    worn.hull = hull;
    worn.skills = progress.shipSkills;
  }
  if (!run.menuPauseActive) worn.time += seconds;
  moveUpgrades(hull, worn.time);
}
