/** Makes the ships' panel texture: armour plates with thin seams, in light greys so that it can be tinted. */
import sharp from "sharp";
import { paintingRandom } from "../../../app/game/core/values/random.ts";
import type { WriteAsset } from "../make-assets.ts";

const SIDE = 1024;
const SEAM = 5;

type Plate = readonly [x: number, y: number, width: number, height: number];

/** Splits a plate recursively. Some plates stay large, for variety. */
function cut([x, y, width, height]: Plate, depth: number, next: () => number): Plate[] {
  const longer = Math.max(width, height);
  // The random number is only drawn for plates from 170 up to 360 long, so changing these limits
  // shifts all later random values. With a depth of 6 there are at most 64 plates.
  if (depth === 0 || longer < 170 || (longer < 360 && next() < 0.3)) return [[x, y, width, height]];
  const share = [0.25, 0.34, 0.5, 0.66][Math.floor(next() * 4)] as number;
  // The factor lies between 0.6 and 1.1, which favours splitting side by side: a square is split
  // that way about 80% of the time.
  const halves: [Plate, Plate] =
    width > height * (0.6 + next() * 0.5)
      ? [
          [x, y, width * share, height],
          [x + width * share, y, width * (1 - share), height],
        ]
      : [
          [x, y, width, height * share],
          [x, y + height * share, width, height * (1 - share)],
        ];
  return halves.flatMap((half) => cut(half, depth - 1, next));
}

/** The SVG path of a plate; `corners` is how much of each corner is cut off. */
function outline([x, y, width, height]: Plate, corners: readonly number[]): string {
  // The corners run clockwise from the top left. A cut of 0 gives a line without length, which
  // leaves the corner square.
  const [a = 0, b = 0, c = 0, d = 0] = corners;
  const right = x + width;
  const bottom = y + height;
  return `M${x + a} ${y}H${right - b}L${right} ${y + b}V${bottom - c}L${right - c} ${bottom}H${x + d}L${x} ${bottom - d}V${y + a}Z`;
}

function draw(plate: Plate, next: () => number): string {
  const [x, y, width, height] = plate;
  const tone = Math.round(214 + next() * 38);
  const least = Math.min(width, height);
  // The random number is drawn before the size is checked, so small plates use up four values too.
  const corners = [0, 1, 2, 3].map(() => (next() < 0.3 && least > 90 ? least * 0.22 : 0));
  // Each plate gives up half a seam on every side. Neighbours thus leave a full seam between them,
  // where the darker background shows.
  const inner: Plate = [x + SEAM / 2, y + SEAM / 2, width - SEAM, height - SEAM];
  let marks = "";
  const kind = next();
  // A plate that is too small for the inset can still get the lines: a kind of 0.1 with a shorter
  // side of 100 fails here but passes the next test.
  if (kind < 0.16 && least > 120) {
    const inset: Plate = [x + width * 0.2, y + height * 0.22, width * 0.42, height * 0.34];
    marks = `<path d="${outline(inset, [16, 0, 16, 0])}" fill="rgb(${tone - 26},${tone - 26},${tone - 24})" stroke="#8b9097" stroke-width="3"/>`;
  } else if (kind < 0.3 && least > 70) {
    for (let line = 0; line < 4; line++) {
      marks += `<rect x="${x + 18}" y="${y + 18 + line * 12}" width="${Math.min(70, width * 0.4)}" height="4" fill="#7d828a"/>`;
    }
  }
  return `<path d="${outline(inner, corners)}" fill="rgb(${tone},${tone},${tone})"/>
    <path d="M${x + 8} ${y + height - 12}V${y + 8}H${x + width - 12}" fill="none" stroke="#fff" stroke-width="2" opacity=".55"/>${marks}`;
}

export default async function makeShipPanel(writeAsset: WriteAsset): Promise<void> {
  const next = paintingRandom(5);
  // All cutting finishes before the first plate is drawn, and both use the same random sequence.
  // An extra draw in `cut` therefore changes every plate's look as well.
  const plates = cut([0, 0, SIDE, SIDE], 6, next).map((plate) => draw(plate, next));
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${SIDE}" height="${SIDE}">
    <rect width="${SIDE}" height="${SIDE}" fill="#9da2a9"/>${plates.join("")}</svg>`;
  const picture = sharp(Buffer.from(svg)).resize(512, 512);
  await writeAsset("ships-hd/panel.jpg", await picture.jpeg({ quality: 84 }).toBuffer());
}
