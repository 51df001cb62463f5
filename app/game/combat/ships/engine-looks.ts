/** The parts that an engine look adds to the hull, besides its colour: side burners, a ring of light, or a crown. */
import { AdditiveBlending, ConeGeometry, Mesh, MeshBasicMaterial } from "three";
import { ops } from "../../core/operations";
import { linearColor } from "../../core/scene/linear-colour";
import type { CosmeticRow } from "../../core/tables";
import { type Animate, type AttachmentContext, addGlow, haloRing } from "./hull-attachments";
import type { PartSurface } from "./merged-parts";
import { makeShape } from "./shapes";

const GOLD: PartSurface = [0xe6a92c, 0.85, 0.28, "plain"];
const POD: PartSurface = [0x343c48, 0.55, 0.38, "plain"];
const SPIKES = 7;
/** Profile of the golden sleeve around an engine: distance from the opening and radius, in engine radii. */
const SLEEVE = [
  [0.35, 1],
  [0.4, 1.16],
  [1.7, 1.16],
  [1.9, 0.9],
] as const;

type LookBuilder = (context: AttachmentContext) => Animate[];

export const ENGINE_LOOKS: Readonly<Partial<Record<CosmeticRow["trail"], LookBuilder>>> = {
  /** A small flickering burner beside each of the outermost engines. */
  twin(context) {
    const { template, unit, staticParts, group } = context;
    const [outermost] = template.engines.toSorted((a, b) => b.position.x - a.position.x);
    if (!outermost) return [];
    const { position, radius: r } = outermost;
    return [-1, 1].map((side) => {
      const [x, y, z] = [side * (position.x + 1.25 * r), position.y, position.z];
      staticParts.push([makeShape("cyl", [0.2 * r, 0.34 * r, 1.6 * r, 12]).translate(x, y, z + 1.2 * r), POD]);
      staticParts.push([
        new ConeGeometry(0.28 * r, 2.4 * r, 10).rotateX(-Math.PI / 2).translate(x, y, z - 0.8 * r),
        "accent",
      ]);
      const flare = addGlow(group, context, 1, 0.2 * unit);
      flare.position.set(x, y, z - 0.4 * r);
      return (t) => flare.scale.setScalar(unit * (0.2 + 0.04 * Math.sin(17 * t + 2 * side)));
    });
  },

  /** A ring around the ship and a light in the cockpit, pulsing together. */
  ring(context) {
    const { unit, height, length, group } = context;
    const light = new MeshBasicMaterial({
      color: linearColor(ops.getCosmetic().color),
      toneMapped: false,
      transparent: true,
      depthWrite: false,
      blending: AdditiveBlending,
    });
    const ring = new Mesh(haloRing(), light);
    ring.name = "engineLookRing";
    ring.userData.disposeGeometry = false;
    ring.scale.setScalar(0.58 * unit);
    group.add(ring);
    const cockpit = addGlow(group, context, 0.9, 0.34 * unit);
    cockpit.position.set(0, 0.55 * height, 0.16 * length);
    return [
      (t) => {
        const pulse = 0.5 + 0.5 * Math.sin(3.4 * t);
        light.opacity = 0.5 + 0.4 * pulse;
        cockpit.material.opacity = 0.15 + 0.35 * pulse;
      },
    ];
  },

  /** Golden plates around each engine, with spikes around the opening like a crown. */
  crown({ template, staticParts }) {
    for (const { position, radius: r } of template.engines) {
      const { x, y, z } = position;
      const sleeve = makeShape("lathe", [SLEEVE.map(([at, wide]) => [at * r, wide * r]), 1, 1, 8]);
      staticParts.push([sleeve.translate(x, y, z), GOLD]);
      for (let i = 0; i < SPIKES; i++) {
        const spike = new ConeGeometry(0.16 * r, 1.5 * r, 6).translate(0, 0.75 * r, 0).rotateX(0.4 - Math.PI / 2);
        const turn = (i * 2 * Math.PI) / SPIKES;
        staticParts.push([
          spike
            .translate(0, 1.05 * r, 0.4 * r)
            .rotateZ(turn)
            .translate(x, y, z),
          GOLD,
        ]);
      }
    }
    return [];
  },
};
