/**
 * The fallback carrier for when the real model can't be built: a hull below the plain deck, with engines, and a reactor
 * on top. It is rebuilt for each sector's colours and when the deck's models have loaded.
 */
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferGeometry,
  ConeGeometry,
  CylinderGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  TorusGeometry,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LEVELS, type SectorRow } from "../../core/tables";
import { removeAndRetire } from "../../engine/scene/disposal";
import { createSpaceKitModelMesh } from "../threats/kit-model";

/**
 * x, y and z give the block's centre, and yaw is in radians about its own vertical axis.
 */
type Block = readonly [width: number, height: number, length: number, x: number, y: number, z: number, yaw: number];

const HULL: readonly Block[] = [
  [15.8, 1.25, 18.6, 0, -0.72, 0.65, 0],
  [12.5, 1.55, 14.6, 0, -1.55, 0.9, 0],
];
/** Bow, engine block, two wings, two prongs and two fins. */
const ARMOUR: readonly Block[] = [
  [8.6, 1.15, 3, 0, -0.82, -10.4, 0],
  [10.8, 1.35, 2.8, 0, -0.78, 11.25, 0],
  [3.4, 1, 15.4, -9.35, -0.8, 0.8, 0],
  [3.4, 1, 15.4, 9.35, -0.8, 0.8, 0],
  [2.6, 0.86, 6.4, -5.2, -0.54, -8.4, 0.45],
  [2.6, 0.86, 6.4, 5.2, -0.54, -8.4, -0.45],
  [2.5, 0.82, 5.7, -6.75, -0.64, 9, -0.22],
  [2.5, 0.82, 5.7, 6.75, -0.64, 9, 0.22],
];
/** Horizontal scale: like the deck, the hull is wider than the play area. */
const WIDTH = 1.18;
/**
 * Shared by the reactor and its ring so that they stay concentric. The hull's scale applies too:
 * -4.95 * 1.18 puts them at about -5.84.
 */
const REACTOR_Z = -4.95;
const FLAME = 0x49f5ff;

/**
 * The hull now in the scene, kept so that the next build can remove it.
 */
let hull: Group | undefined;

on("plainDeckBuilt", build);
on("sectorShown", build);

function build(): void {
  // Until there is a ground, neither event builds anything.
  if (!stage.ground) return;
  // Without this, each rebuild would leave another hull overlapping the old one.
  if (hull) removeAndRetire({ mesh: hull });
  // A level index without a row falls back to the colours of the first.
  const { ring, accent } = (LEVELS[run.levelIndex] ?? LEVELS[0]) as SectorRow;
  const metal = (color: number, emissive: number, emissiveIntensity: number) =>
    new MeshStandardMaterial({ color, emissive, emissiveIntensity, roughness: 0.25, metalness: 0.82 });
  const glow = (color: number) =>
    new MeshBasicMaterial({ color, opacity: 0.6, transparent: true, blending: AdditiveBlending, depthWrite: false });

  const low = ops.getGraphicsQuality() === "low";
  const engines = low ? [-4.8, 0, 4.8] : [-6.4, -3.2, 0, 3.2, 6.4];
  // Takes a function because rotateX and translate change a geometry in place: a shared one would
  // pile up the moves of all engines. The rotation points a shape's top to positive z, so cones
  // taper away from the hull. A flame of length 3 around 14.05 starts at 12.55, inside the nozzle,
  // which ends at 13.45.
  const behind = (shape: () => BufferGeometry, z: number) =>
    mergeGeometries(
      engines.map((x) =>
        shape()
          .rotateX(Math.PI / 2)
          .translate(x, -0.7, z),
      ),
    );

  // The cylinder stands in when the kit returns no mesh; a later build tries the model again.
  const reactor =
    createSpaceKitModelMesh("machineGenerator", metal(0x182638, accent, 0.22), 1.25) ??
    new Mesh(new CylinderGeometry(0.95, 1.15, 0.55, 28), metal(0x182638, accent, 0.22));
  reactor.position.set(0, 0.58, REACTOR_Z);
  const reactorRing = new Mesh(new TorusGeometry(1.25, 0.035, 8, 72).rotateX(Math.PI / 2), glow(accent));
  reactorRing.position.set(0, 0.86, REACTOR_Z);

  hull = new Group();
  hull.name = "carrier3DVisualUpgradeClean";
  hull.position.y = -0.02;
  // Height stays unscaled. The bow's front edge, at -10.4 - 1.5 = -11.9, ends up at about -14.04.
  hull.scale.set(WIDTH, 1, WIDTH);
  hull.add(
    new Mesh(blocks(HULL), metal(0x111827, ring, 0.08)),
    new Mesh(blocks(ARMOUR), metal(0x253247, accent, 0.1)),
    new Mesh(
      behind(() => new CylinderGeometry(0.52, 0.72, 1.4, 24), 12.75),
      metal(0x070b13, ring, 0.045),
    ),
    new Mesh(
      behind(() => new ConeGeometry(0.45, low ? 2.1 : 3, 24, 1, true), 14.05),
      glow(FLAME),
    ),
    reactor,
    reactorRing,
  );
  stage.scene.add(hull);
}

/**
 * Turning comes before moving; the other way round, yaw would swing a block around the hull's
 * centre.
 */
const blocks = (rows: readonly Block[]) =>
  mergeGeometries(
    rows.map(([width, height, length, x, y, z, yaw]) =>
      new BoxGeometry(width, height, length).rotateY(yaw).translate(x, y, z),
    ),
  );
