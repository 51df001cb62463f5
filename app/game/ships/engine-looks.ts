/** What a bought engine look adds to the hull besides its colour: flares at the sides, a ring of light, or a crown. */
import { AdditiveBlending, ConeGeometry, Mesh, MeshBasicMaterial } from "three";
import { lightOf } from "../core/light-colour";
import { ops } from "../core/operations";
import type { CosmeticRow } from "../core/tables";
import type { Coat } from "./coat";
import { type Build, glowOn, halo, type Move } from "./hull-extras";
import { makeShape } from "./shapes";

const GOLD: Coat = [0xe6a92c, 0.85, 0.28, "plain"];
const SPIKES = [-2, -1, 0, 1, 2];

export const ENGINE_LOOKS: Readonly<Partial<Record<CosmeticRow["trail"], (build: Build) => Move[]>>> = {
  /** A flare at each side of the stern, flickering in turn. */
  twin(build) {
    const { unit, width, length, still, group } = build;
    return [-1, 1].map((side) => {
      const [x, z] = [side * 0.46 * width, -0.36 * length];
      still.push([new ConeGeometry(0.016 * unit, 0.24 * unit, 10).rotateX(-Math.PI / 2).translate(x, 0, z), "accent"]);
      const flare = glowOn(group, build, 1, 0.3 * unit);
      flare.position.set(x, 0, z - 0.12 * unit);
      return (t) => flare.scale.setScalar(unit * (0.3 + 0.06 * Math.sin(17 * t + 2 * side)));
    });
  },

  /** A ring round the ship, and a light in the cockpit that beats with it. */
  ring(build) {
    const { unit, height, length, group } = build;
    const light = new MeshBasicMaterial({
      color: lightOf(ops.getCosmetic().color),
      toneMapped: false,
      transparent: true,
      depthWrite: false,
      blending: AdditiveBlending,
    });
    const ring = new Mesh(halo(), light);
    ring.name = "engineLookRing";
    ring.userData.disposeGeometry = false;
    ring.scale.setScalar(0.58 * unit);
    group.add(ring);
    const cockpit = glowOn(group, build, 0.9, 0.34 * unit);
    cockpit.position.set(0, 0.55 * height, 0.16 * length);
    return [
      (t) => {
        const beat = 0.5 + 0.5 * Math.sin(3.4 * t);
        light.opacity = 0.5 + 0.4 * beat;
        cockpit.material.opacity = 0.15 + 0.35 * beat;
      },
    ];
  },

  /** Plates of gold along both sides, and spikes that rise over the engines like a crown. */
  crown({ unit, width, height, length, still }) {
    for (const side of [-1, 1]) {
      const plate = makeShape("box", [0.13 * unit, 0.03 * unit, 0.34 * unit]);
      still.push([plate.rotateZ(-0.22 * side).translate(0.2 * side * width, 0.42 * height, 0.02 * length), GOLD]);
    }
    for (const place of SPIKES) {
      const tall = (0.17 - 0.025 * Math.abs(place)) * unit;
      const spike = new ConeGeometry(0.022 * unit, tall, 6).translate(0, tall / 2, 0).rotateX(-0.5);
      const [x, y, z] = [0.06 * place * unit, 0.4 * height, -0.36 * length];
      still.push([spike.clone().translate(x, y, z), GOLD]);
      still.push([
        new ConeGeometry(0.01 * unit, 0.07 * unit, 6).rotateX(-0.5).translate(x, y + tall, z - 0.5 * tall),
        "accent",
      ]);
    }
    return [];
  },
};
