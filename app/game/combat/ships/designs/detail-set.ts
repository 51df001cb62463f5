/** The small details that every hull has: seams, hatches, vents, an antenna, engine fittings, decals and lamps. */
import type { PartRow, Point, Triple } from "../design";
import { type Body, placeOnWing, sideOf, slopeOf, topOf, type Wing } from "./surfaces";

export interface Engine {
  p: Triple;
  length: number;
  radius: number;
  m?: boolean;
}

interface DetailPlan {
  /** Material of vent caps and engine fins. */
  trim: string;
  /** The fuselage: it gets the seams and vents. */
  body: Body;
  /** The body that hatches and antenna sit on; by default the fuselage. */
  spine?: Body;
  /** The body that the antenna sits on; by default the same as the hatches. */
  mast?: Body;
  /** The following numbers are z positions along the ship. */
  bands: readonly number[];
  hatches: readonly number[];
  vents: readonly [number | Triple, number | Triple];
  antenna: number;
  engines: readonly Engine[];
  /** Raised plates on the wings, with a light strip along the first edge. Given for the +x side and mirrored. */
  decals: readonly { on: Wing; outline: readonly Point[]; surface: string }[];
  /** Position of the red light at the +x wingtip; the green one is mirrored. */
  wingtip: Triple;
  lampSize?: number;
}

const HATCHES: readonly Triple[] = [
  [0.13, 0.03, 0.1],
  [0.09, 0.026, 0.13],
  [0.11, 0.02, 0.06],
];
/** The four diagonals around a nozzle, where its fins are. */
const FIN_ANGLES = [2.3562, 3.927, 5.4978, 7.0686];

export function detailSet(plan: DetailPlan): PartRow[] {
  const { trim, body, spine = body } = plan;
  const [x, y, z] = plan.wingtip;
  const lamp = plan.lampSize ?? 0.13;
  return [
    ...plan.bands.map((at) => band(body, at)),
    ...plan.hatches.flatMap((at, i) => hatch(spine, at, i)),
    ...plan.vents.flatMap((at) => vent(typeof at === "number" ? sideOf(body, at) : at, trim)),
    ...antenna(plan.mast ?? spine, plan.antenna),
    ...plan.engines.flatMap((engine) => fittings(engine, trim)),
    ...plan.decals.flatMap(({ on, outline, surface }) => decal(on, outline, surface)),
    ["light", [0xff3b3b, lamp], null, { p: [x, y, z] }],
    ["light", [0x3bff8a, lamp], null, { p: [-x, y, z] }],
  ];
}

/** A thin seam around the fuselage. */
function band(body: Body, at: number): PartRow {
  const [, sx, sy] = body.lathe;
  const radius = topOf(body, at) - body.y;
  const r = radius / sy;
  const profile: Point[] = [
    [at - 0.018, r - 0.006],
    [at - 0.012, r + 0.006],
    [at + 0.012, r + 0.006],
    [at + 0.018, r - 0.006],
  ];
  return ["lathe", [profile, sx, sy, 48], "detail", { p: [0, body.y, 0] }];
}

/** A hatch that is aligned with the spine and slightly raised. */
function hatch(spine: Body, at: number, i: number): PartRow[] {
  const size = HATCHES[i] as Triple;
  const top = topOf(spine, at);
  const tilt: Triple = [-slopeOf(spine, at), 0, 0];
  const lid: PartRow = ["box", size, "detail", { p: [0, top - size[1] / 2 + 0.012, at], r: tilt }];
  return i === 1 ? [lid, ["box", [0.012, 0.006, 0.104], "neon", { p: [0, top + 0.015, at], r: tilt }]] : [lid];
}

function vent([x, y, z]: Triple, trim: string): PartRow[] {
  return [
    ["box", [0.012, 0.05, 0.09], "detail", { p: [x, y, z], m: true }],
    ["box", [0.014, 0.008, 0.07], trim, { p: [x, y + 0.029, z], m: true }],
  ];
}

/** A thin mast that leans back, with a light at its tip. */
function antenna(mast: Body, at: number): PartRow[] {
  const y = topOf(mast, at, 0.07) + 0.07;
  return [
    ["cyl", [0.004, 0.007, 0.16, 6], "detail", { p: [0.07, y, at], r: [-1.8208, 0, 0] }],
    ["light", [0xffe066, 0.07], null, { p: [0.07, y + 0.08, at - 0.02] }],
  ];
}

/** A ring at the engine's opening, a collar further forward and four fins on the diagonals. */
function fittings({ p: [x, y, z], length, radius, m }: Engine, trim: string): PartRow[] {
  const exit = z - length / 2;
  const collar: Point[] = [
    [-0.025, radius],
    [-0.01, 1.05 * radius],
    [0.01, 1.05 * radius],
    [0.025, radius],
  ];
  const out = 0.608 * radius * Math.SQRT2;
  return [
    ["torus", [0.96 * radius, 0.07 * radius, 28, 6], "detail", { p: [x, y, exit + 0.015], m }],
    ["lathe", [collar, 1, 1, 28], "detail", { p: [x, y, exit + 0.38 * length], m }],
    ...FIN_ANGLES.map(
      (turn): PartRow => [
        "box",
        [0.5 * radius, 0.008, 0.2 * length],
        trim,
        { p: [x + out * Math.cos(turn), y + out * Math.sin(turn), exit + 0.1 * length], r: [0, 0, turn], m },
      ],
    ),
  ];
}

function decal(wing: Wing, outline: readonly Point[], surface: string): PartRow[] {
  return [
    ["plate", [outline, 0.006], surface, { ...placeOnWing(wing, 0), m: true, b: 0.002 }],
    ["plate", [edgeStrip(outline, 0.025), 0.004], "neon", { ...placeOnWing(wing, 0.004), m: true, b: 0.001 }],
  ];
}

/** The outline of a strip along the inner side of an outline's first edge. */
export function edgeStrip(outline: readonly Point[], width: number): Point[] {
  const [[ax, az], [bx, bz]] = outline as readonly [Point, Point];
  const length = Math.hypot(bx - ax, bz - az);
  let nx = (-(bz - az) / length) * width;
  let nz = ((bx - ax) / length) * width;
  const middleX = outline.reduce((sum, [x]) => sum + x, 0) / outline.length;
  const middleZ = outline.reduce((sum, [, z]) => sum + z, 0) / outline.length;
  if (nx * (middleX - ax) + nz * (middleZ - az) < 0) [nx, nz] = [-nx, -nz];
  return [
    [ax, az],
    [bx, bz],
    [bx + nx, bz + nz],
    [ax + nx, az + nz],
  ];
}
