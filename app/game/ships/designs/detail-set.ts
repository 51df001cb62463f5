/** The small details that every hull carries: seams, hatches, vents, an antenna, engine fittings, decals and lights. */
import type { PartRow, Triple } from "../design";

type Point = readonly [number, number];

export interface DetailPlan {
  /** The material of caps and fins. */
  trim: string;
  /** Thin seams that hug the fuselage: their place along it and its radius there. */
  bands: { sx: number; sy: number; y?: number; at: readonly Point[] };
  /** Hatches on the spine, the front one first; the second has a light strip. */
  hatches: readonly Triple[];
  /** Flank vents, on the +x side. */
  vents: readonly [Triple, Triple];
  /** The antenna's foot, on the spine. */
  antenna: readonly [y: number, z: number];
  /** The engines as the design has them; their fittings go where they are. */
  engines: readonly { p: Triple; length: number; radius: number; m: boolean }[];
  /** Raised panels on the +x side, with a light strip along the first edge. */
  decals: readonly { at: Triple; outline: readonly Point[]; surface: string; turn?: Triple }[];
  /** The red lamp's place at the +x wingtip; the green one sits opposite. */
  wingtip: Triple;
  lampSize?: number;
}

const HATCHES: readonly Triple[] = [
  [0.13, 0.03, 0.1],
  [0.09, 0.026, 0.13],
  [0.11, 0.02, 0.06],
];
/** The four diagonals round a nozzle, on which its fins stand. */
const FIN_TURNS = [2.3562, 3.927, 5.4978, 7.0686];

export function detailSet(plan: DetailPlan): PartRow[] {
  const parts: PartRow[] = [];
  const { trim, bands } = plan;

  for (const [z, radius] of bands.at) {
    parts.push([
      "lathe",
      [
        [
          [z - 0.018, radius - 0.004],
          [z - 0.012, radius + 0.006],
          [z + 0.012, radius + 0.006],
          [z + 0.018, radius - 0.004],
        ],
        bands.sx,
        bands.sy,
        40,
      ],
      "detail",
      { p: [0, bands.y ?? 0, 0] },
    ]);
  }

  plan.hatches.forEach((at, i) => {
    parts.push(["box", HATCHES[i] as Triple, "detail", { p: at }]);
    if (i === 1) parts.push(["box", [0.012, 0.006, 0.104], "neon", { p: [at[0], at[1] + 0.016, at[2]] }]);
  });

  for (const [x, y, z] of plan.vents) {
    parts.push(["box", [0.012, 0.05, 0.09], "detail", { p: [x, y, z], m: true }]);
    parts.push(["box", [0.014, 0.008, 0.07], trim, { p: [x, y + 0.029, z], m: true }]);
  }

  const [mastY, mastZ] = plan.antenna;
  parts.push(["cyl", [0.004, 0.007, 0.16, 6], "detail", { p: [0.07, mastY + 0.07, mastZ - 0.01], r: [-1.3208, 0, 0] }]);
  parts.push(["light", [0xffe066, 0.07], null, { p: [0.07, mastY + 0.08 + 0.07, mastZ - 0.02 - 0.01] }]);

  for (const engine of plan.engines) parts.push(...engineFittings(engine, trim));

  for (const { at, outline, surface, turn } of plan.decals) {
    const [[ax, az], [bx, bz]] = outline as [Point, Point];
    parts.push(["plate", [outline, 0.006], surface, { p: at, r: turn, m: true, b: 0.002 }]);
    const strip: Point[] = stripAlong(ax, az, bx, bz, outline);
    parts.push(["plate", [strip, 0.004], "neon", { p: [at[0], at[1] + 0.004, at[2]], r: turn, m: true, b: 0.001 }]);
  }

  const [x, y, z] = plan.wingtip;
  const lamp = plan.lampSize ?? 0.13;
  parts.push(["light", [0xff3b3b, lamp], null, { p: [x, y, z] }]);
  parts.push(["light", [0x3bff8a, lamp], null, { p: [-x, y, z] }]);
  return parts;
}

/** A ring at the mouth, a collar further in and four fins on the diagonals. */
function engineFittings({ p: [x, y, z], length, radius, m }: DetailPlan["engines"][number], trim: string): PartRow[] {
  const exit = z - length / 2;
  const collar = exit + 0.38 * length;
  return [
    ["torus", [0.96 * radius, 0.07 * radius, 28, 6], "detail", { p: [x, y, exit + 0.015], m }],
    [
      "lathe",
      [
        [
          [-0.025, radius],
          [-0.01, 1.05 * radius],
          [0.01, 1.05 * radius],
          [0.025, radius],
        ],
        1,
        1,
        28,
      ],
      "detail",
      { p: [x, y, collar], m },
    ],
    ...FIN_TURNS.map((turn): PartRow => {
      const out = 0.608 * radius * Math.SQRT2;
      return [
        "box",
        [0.5 * radius, 0.008, 0.2 * length],
        trim,
        { p: [x + out * Math.cos(turn), y + out * Math.sin(turn), exit + 0.1 * length], r: [0, 0, turn], m },
      ];
    }),
  ];
}

/** A strip 0.025 wide along the first edge of an outline, on its inner side. */
function stripAlong(ax: number, az: number, bx: number, bz: number, outline: readonly Point[]): Point[] {
  const length = Math.hypot(bx - ax, bz - az);
  const [cx, cz] = outline.reduce(([sx, sz], [px, pz]) => [sx + px / outline.length, sz + pz / outline.length], [0, 0]);
  let nx = -(bz - az) / length;
  let nz = (bx - ax) / length;
  if (nx * (cx - ax) + nz * (cz - az) < 0) [nx, nz] = [-nx, -nz];
  const w = 0.025;
  return [
    [ax, az],
    [bx, bz],
    [bx + nx * w, bz + nz * w],
    [ax + nx * w, az + nz * w],
  ];
}
