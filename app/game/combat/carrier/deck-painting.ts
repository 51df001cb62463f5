/**
 * Paints the texture of the flight deck: plates, seams, hatches and amber marks. Everything is kept faint, so that the
 * warning rings below falling meteors stand out. The glowing lines are geometry (deck-lights.ts).
 */
import { paintingRandom } from "../../core/values/random";
import { createCanvas, type Pen } from "../../engine/scene/canvas-textures";

const FULL_CIRCLE = Math.PI * 2;
/** Radii of the ring seams, as shares of the deck's radius. */
export const DECK_SEAMS = [0.2, 0.42, 0.64, 0.84, 0.97] as const;
/** Number of plates in each band between two seams. Every other band is offset by half a plate. */
const PLATES = [12, 18, 24, 36] as const;

interface Plate {
  band: number;
  number: number;
  inner: number;
  outer: number;
  from: number;
  to: number;
  detail: "grating" | "hatch" | "number" | undefined;
}

/** The deck's radius on a 1024 px wide texture. */
const RADIUS = 512 * 0.995;

/** Paints the deck on a square canvas. The result is always the same. */
export function paintDeck(size: number): Pen {
  const pen = createCanvas(size, size);
  const draw = paintingRandom(7331);
  const metal = pen.createRadialGradient(size / 2, size / 2, 0, size / 2, size / 2, size / 2);
  metal.addColorStop(0, "#5b6b80");
  metal.addColorStop(0.55, "#46546a");
  metal.addColorStop(0.9, "#323d4e");
  metal.addColorStop(1, "#262f3c");
  pen.fillStyle = metal;
  pen.fillRect(0, 0, size, size);

  // From here on, lengths are for a 1024 px wide texture with its origin in the centre.
  pen.translate(size / 2, size / 2);
  pen.scale(size / 1024, size / 1024);
  const plates = createPlates();
  for (const plate of plates) paintPlate(pen, plate, draw);
  paintWear(pen, draw);
  for (const share of DECK_SEAMS) {
    ring(pen, share * RADIUS, 3.4, "rgb(4 7 13 / 0.42)");
    ring(pen, share * RADIUS + 2.6, 1.1, "rgb(190 215 250 / 0.2)");
  }
  for (const plate of plates) paintJoint(pen, plate);
  paintChevrons(pen);
  paintEdgeMarks(pen);
  return pen;
}

/** Adds the numbers of the plates once their font has loaded. */
export async function paintPlateNumbers(pen: Pen): Promise<void> {
  const font = "700 15px Tektur, sans-serif";
  // If the font can't be loaded, the browser uses a fallback font.
  await document.fonts.load(font).catch(() => {});
  pen.font = font;
  pen.textAlign = "center";
  pen.fillStyle = "rgb(205 225 250 / 0.2)";
  for (const plate of createPlates()) {
    if (plate.detail !== "number") continue;
    pen.save();
    const angle = moveToPlate(pen, plate);
    // Readable from the camera's side.
    pen.rotate(Math.sin(angle) < 0 ? Math.PI / 2 : -Math.PI / 2);
    pen.fillText(`${"ABCD"[plate.band]}${String(plate.number + 1).padStart(2, "0")}`, 0, 5);
    pen.restore();
  }
}

/** Paints the deck's roughness map: black is polished, white is matt. Polished plates reflect the sky. */
export function paintDeckPolish(size: number): Pen {
  const pen = createCanvas(size, size);
  const draw = paintingRandom(1907);
  pen.fillStyle = "#d0d0d0";
  pen.fillRect(0, 0, size, size);
  pen.translate(size / 2, size / 2);
  pen.scale(size / 1024, size / 1024);
  for (const { band, inner, outer, from, to } of createPlates()) {
    // The middle plates are matt, because polished ones would reflect the lamp above them as a bright spot.
    const grey = (band === 0 ? 190 : 95) + (band === 0 ? 50 : 130) * draw();
    sector(pen, inner + 2, outer - 2, from + 2 / outer, to - 2 / outer);
    pen.fillStyle = `rgb(${grey} ${grey} ${grey})`;
    pen.fill();
  }
  for (let i = 0; i < 500; i++) {
    const [angle, distance] = [draw() * FULL_CIRCLE, Math.sqrt(draw()) * RADIUS];
    const smear = 8 + 46 * draw();
    pen.fillStyle = draw() < 0.5 ? "rgb(60 60 60 / 0.12)" : "rgb(255 255 255 / 0.12)";
    pen.beginPath();
    pen.ellipse(Math.cos(angle) * distance, Math.sin(angle) * distance, smear, smear / 3, angle, 0, FULL_CIRCLE);
    pen.fill();
  }
  return pen;
}

function createPlates(): Plate[] {
  const draw = paintingRandom(2609);
  return PLATES.flatMap((count, band) =>
    Array.from({ length: count }, (_, number) => {
      const from = ((number + (band % 2 ? 0.5 : 0)) / count) * FULL_CIRCLE;
      const [inner, outer] = [DECK_SEAMS[band] as number, DECK_SEAMS[band + 1] as number];
      // The innermost plates have no numbers, and those on the diagonals have the chevrons instead.
      const detail = (["grating", "hatch", "number"] as const)[Math.floor(draw() * 4)];
      const hasRoom = band > 0 || (number % 3 !== 1 && detail !== "number");
      return {
        band,
        number,
        inner: inner * RADIUS,
        outer: outer * RADIUS,
        from,
        to: from + FULL_CIRCLE / count,
        detail: hasRoom ? detail : undefined,
      };
    }),
  );
}

/** Moves the pen's origin to the middle of a plate, with the x axis pointing outwards. Returns the plate's angle. */
function moveToPlate(pen: Pen, { inner, outer, from, to }: Plate): number {
  const middle = (from + to) / 2;
  pen.rotate(middle);
  pen.translate((inner + outer) / 2, 0);
  return middle;
}

/** Each plate has a slightly different shade, as if some had been replaced. */
function paintPlate(pen: Pen, plate: Plate, draw: () => number): void {
  const { inner, outer, from, to } = plate;
  const tone = draw();
  sector(pen, inner, outer, from, to);
  pen.fillStyle = tone < 0.6 ? `rgb(4 8 16 / ${0.4 * (0.6 - tone)})` : `rgb(190 215 245 / ${0.16 * (tone - 0.6)})`;
  pen.fill();

  const inset = 9;
  sector(pen, inner + inset, outer - inset, from + inset / inner, to - inset / inner);
  stroke(pen, 1, "rgb(4 7 13 / 0.3)");

  pen.save();
  moveToPlate(pen, plate);
  if (plate.detail === "grating") {
    pen.fillStyle = "rgb(4 7 13 / 0.34)";
    for (let i = -3; i <= 3; i++) pen.fillRect(-16, i * 5 - 1, 32, 2);
  } else if (plate.detail === "hatch") {
    pen.beginPath();
    pen.roundRect(-13, -9, 26, 18, 4);
    pen.fillStyle = "rgb(4 7 13 / 0.2)";
    pen.fill();
    stroke(pen, 1, "rgb(190 215 250 / 0.2)");
  }
  pen.restore();
}

/** Paints the joint at a plate's first edge: a dark line with a light bevel beside it. */
function paintJoint(pen: Pen, { inner, outer, from }: Plate): void {
  spoke(pen, from, inner, outer, 2.2, "rgb(4 7 13 / 0.42)");
  spoke(pen, from + 2 / outer, inner, outer, 1, "rgb(190 215 250 / 0.14)");
}

/** Paints faint dust and scratches. */
function paintWear(pen: Pen, draw: () => number): void {
  for (let i = 0; i < 2600; i++) {
    const angle = draw() * FULL_CIRCLE;
    const distance = Math.sqrt(draw()) * RADIUS;
    const size = 0.5 + 1.1 * draw();
    pen.fillStyle = draw() < 0.5 ? "rgb(200 220 245 / 0.06)" : "rgb(4 7 13 / 0.14)";
    pen.fillRect(Math.cos(angle) * distance, Math.sin(angle) * distance, size * (1 + 4 * draw()), size);
  }
}

/** Paints double chevrons on the diagonals that point to the landing pad. */
function paintChevrons(pen: Pen): void {
  for (let i = 0; i < 4; i++) {
    pen.save();
    pen.rotate(FULL_CIRCLE / 8 + (i * FULL_CIRCLE) / 4);
    for (const offset of [0, 11]) {
      pen.beginPath();
      pen.moveTo(0.31 * RADIUS + 9 + offset, -15);
      pen.lineTo(0.31 * RADIUS + offset, 0);
      pen.lineTo(0.31 * RADIUS + 9 + offset, 15);
      stroke(pen, 4, "rgb(190 230 255 / 0.2)");
    }
    pen.restore();
  }
}

/** Paints amber warning dashes along the edge. */
function paintEdgeMarks(pen: Pen): void {
  for (let i = 0; i < 72; i += 2) {
    pen.beginPath();
    pen.arc(0, 0, 0.935 * RADIUS, (i / 72) * FULL_CIRCLE, ((i + 1) / 72) * FULL_CIRCLE);
    stroke(pen, 5, "rgb(255 190 80 / 0.16)");
  }
}

function sector(pen: Pen, inner: number, outer: number, from: number, to: number): void {
  pen.beginPath();
  pen.arc(0, 0, outer, from, to);
  pen.arc(0, 0, inner, to, from, true);
  pen.closePath();
}

function stroke(pen: Pen, width: number, color: string): void {
  pen.lineWidth = width;
  pen.strokeStyle = color;
  pen.stroke();
}

function ring(pen: Pen, radius: number, width: number, color: string): void {
  pen.beginPath();
  pen.arc(0, 0, radius, 0, FULL_CIRCLE);
  stroke(pen, width, color);
}

function spoke(pen: Pen, angle: number, from: number, to: number, width: number, color: string): void {
  const [x, y] = [Math.cos(angle), Math.sin(angle)];
  pen.beginPath();
  pen.moveTo(x * from, y * from);
  pen.lineTo(x * to, y * to);
  stroke(pen, width, color);
}
