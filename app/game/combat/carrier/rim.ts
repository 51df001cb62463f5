/** The carrier's side: an armoured rim with running lights, and a floating ring of plates around it. */
import { BoxGeometry, CylinderGeometry, DoubleSide, Group, Mesh, type Object3D, type Texture } from "three";
import { cachedTexture, toTexture } from "../../engine/scene/canvas-textures";
import { paintRunningLights } from "./hull-painting";
import { type CarrierKit, metal, sectorLight } from "./materials";
import { bevelledBox, instancesAround, latheShape } from "./round-shapes";

/** The floating plates slope down towards the outside. */
const HALO_SLOPE = -0.24;

export function buildRim(kit: CarrierKit): { parts: Object3D[]; halo: Group; runningLights: Texture } {
  const rim = new Mesh(
    latheShape(kit.segments, [14.06, 0], [14.55, -0.04], [15.2, -0.2], [15.35, -0.45], [15.35, -1.05], [15.15, -1.3]),
    metal(kit, 0x2a313d, 0.4, 0.78, kit.windowed),
  );
  const blocks = instancesAround(
    { count: kit.low ? 24 : 40, radius: 15.47, height: -0.75 },
    bevelledBox(1.5, 0.5, 0.42, 0.06),
    metal(kit, 0x1b212b, 0.38, 0.9),
  );
  const runningLights = cachedTexture("__runningLights", () =>
    toTexture(paintRunningLights(), { anisotropy: 4, repeat: [12, 1], fine: true }),
  );
  const band = new Mesh(
    new CylinderGeometry(15.71, 15.71, 0.09, kit.segments, 1, true).translate(0, -0.36, 0),
    sectorLight(kit, { side: DoubleSide, map: runningLights }),
  );
  const halo = buildHalo(kit);
  return { parts: [rim, blocks, band, halo], halo, runningLights };
}

function buildHalo(kit: CarrierKit): Group {
  const ring = { count: kit.low ? 16 : 24, radius: 16.7, height: 0 };
  const halo = new Group();
  halo.position.y = -0.95;
  halo.add(
    instancesAround(ring, bevelledBox(3.2, 0.34, 0.85, 0.07).rotateX(HALO_SLOPE), metal(kit, 0x222833, 0.4, 0.88)),
    // Along the upper outer edge, so that the light is visible from above on all sides.
    instancesAround(
      ring,
      new BoxGeometry(2.2, 0.06, 0.06).translate(0, 0.17, -0.36).rotateX(HALO_SLOPE),
      sectorLight(kit, { opacity: 0.95 }),
    ),
  );
  return halo;
}
