/**
 * Shows each upgrade that the player has bought for a ship, and the equipped engine look, as visible parts of the hull.
 */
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
import { linearColor } from "../../core/scene/linear-colour";
import { getUnlockedShipSkills } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { disposeObject3D } from "../../engine/scene/disposal";
import { keepAlive } from "../../engine/scene/shared-resources";
import { ENGINE_LOOKS } from "./engine-looks";
import { hasEnhancedVisuals } from "./enhanced-visuals";
import { type Animate, type AttachmentContext, addGlow, createMesh, haloRing } from "./hull-attachments";
import { lazy } from "./lazy";
import { mergedPartsMaterial, mergeParts, type PartSurface } from "./merged-parts";
import { addRim } from "./rim-light";
import { makeShape } from "./shapes";
import { paintShip } from "./ship-colours";
import type { ShipTemplate } from "./ship-template";

const MAST: PartSurface = [0x2a313d, 0.6, 0.35, "plain"];
const POD: PartSurface = [0x343c48, 0.55, 0.38, "hull"];
const DRONE: PartSurface = [0xd4dbe6, 0.6, 0.3, "hull"];

const ring = lazy(() => keepAlive(mergeParts([[new TorusGeometry(1, 0.16, 8, 28), "accent"]])));
const orb = (size: number) => new SphereGeometry(size, 12, 10);

/** Builds each upgrade's parts. Returns a function that animates them, if they move. */
const PARTS: Readonly<Record<string, (context: AttachmentContext) => Animate | undefined>> = {
  /** Two rings around each nozzle; the outer one pulses. */
  reactor(context) {
    const { template, unit, staticParts, group } = context;
    const nozzles = template.engines.map(({ position, radius }) => ({ position, r: radius || 0.05 * unit }));
    for (const { position, r } of nozzles) {
      const inner = new TorusGeometry(1.05 * r, 0.168 * r, 8, 28);
      staticParts.push([inner.translate(position.x, position.y, position.z - 0.9 * r), "accent"]);
    }
    const pulses = nozzles.map(({ position, r }) => {
      const pulse = createMesh(ring(), context, "dvUpReactorRing");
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
  autocast(context) {
    const { unit, height, length, staticParts, group } = context;
    const mast = new CylinderGeometry(0.012 * unit, 0.012 * unit, 1.4 * height, 8);
    staticParts.push([mast.translate(0, 1.2 * height, -0.12 * length), MAST]);
    staticParts.push([orb(0.035 * unit).translate(0, 1.95 * height, -0.12 * length), "accent"]);
    const lamp = addGlow(group, context, 0.9, 0.22 * unit);
    lamp.position.set(0, 1.95 * height, -0.12 * length);
    return (t) => {
      lamp.material.opacity = (1.6 * t) % 1 < 0.18 ? 1 : 0.15;
    };
  },

  /** Armoured pods on both sides. */
  survival({ unit, width, height, length, staticParts }) {
    for (const side of [-1, 1]) {
      const pod = new CapsuleGeometry(1, 2.2, 4, 10).scale(0.045 * unit, 0.075 * unit, 0.045 * unit);
      staticParts.push([pod.rotateX(Math.PI / 2).translate(side * 0.33 * width, -0.05 * height, -0.04 * length), POD]);
      const stripe = makeShape("box", [0.012 * unit, 0.012 * unit, 0.2 * unit]);
      staticParts.push([
        stripe.translate(side * (0.33 * width + 0.042 * unit), -0.02 * height, -0.04 * length),
        "accent",
      ]);
    }
    return undefined;
  },

  /** A drone that circles the ship. */
  carrier(context) {
    const { unit, height, group } = context;
    const drone = new Group();
    drone.name = "dvUpDrone";
    const eye = orb(0.022 * unit).translate(0, 0, 0.04 * unit);
    drone.add(
      createMesh(
        mergeParts([
          [new OctahedronGeometry(0.05 * unit), DRONE],
          [eye, "accent"],
        ]),
        context,
        "dvUpDroneBody",
      ),
    );
    addGlow(drone, context, 0.7, 0.16 * unit).material.opacity = 0.7;
    group.add(drone);
    return (t) => {
      const angle = 1.7 * t;
      const rise = 0.9 * height + 0.25 * height * Math.sin(3.1 * t);
      drone.position.set(0.62 * unit * Math.cos(angle), rise, 0.62 * unit * Math.sin(angle));
      drone.rotation.y = -angle;
    };
  },

  /** A ring of light below the ship. It pulses once the ship has all upgrades. */
  mastery({ unit, height, group, isComplete }) {
    const light = new MeshBasicMaterial({
      color: linearColor(0xffb020),
      toneMapped: false,
      transparent: true,
      opacity: 0.42,
      depthWrite: false,
      blending: AdditiveBlending,
    });
    const mesh = new Mesh(haloRing(), light);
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

/**
 * Adds the parts of the owned upgrades and of the equipped engine look to a ship, and removes the previous ones.
 * `accent` is the colour of its engines.
 */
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
  const context: AttachmentContext = {
    template,
    width,
    height,
    length,
    unit: Math.max(width, length),
    staticParts: [],
    group,
    material: mergedPartsMaterial(accent),
    accent,
    isComplete: owned.length >= 5,
  };
  const animations = Object.entries(PARTS).flatMap(([id, add]) => (owned.includes(id) && add(context)) || []);
  animations.push(...(ENGINE_LOOKS[ops.getCosmetic().trail]?.(context) ?? []));
  if (context.staticParts.length > 0) group.add(createMesh(mergeParts(context.staticParts), context, "dvUpgradeBody"));
  group.userData.update = (seconds: number) => {
    for (const animate of animations) animate(seconds);
  };
  group.userData.update(0);
  paintShip(group);
  return group;
}

/** Animates the upgrade parts of a ship; `seconds` is the total time so far. */
export function animateUpgrades(ship: Group, seconds: number): void {
  for (const child of ship.children)
    if (child.userData.dvUpgrades) (child.userData.update as Animate | undefined)?.(seconds);
}

/** The hull and the owned skills that the current parts were built for, and the animation's time in seconds. */
const shown = { hull: null as Group | null, skills: null as unknown, time: 0 };

/** Rebuilds the parts on the player's hull when hull or upgrades have changed, and animates them. */
export function updateUpgrades(hull: Group, heroId: string, seconds: number): void {
  if (hull !== shown.hull || progress.shipSkills !== shown.skills) {
    const owned = getUnlockedShipSkills(heroId);
    const group = decorate(hull, hull.userData.hdTemplate as ShipTemplate, owned, hull.userData.engineColor);
    if (hasEnhancedVisuals) addRim(group);
    shown.hull = hull;
    shown.skills = progress.shipSkills;
  }
  if (!run.menuPauseActive) shown.time += seconds;
  animateUpgrades(hull, shown.time);
}
