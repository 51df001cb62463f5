/**
 * Paints the flight deck: plates, seams, hatches and amber marks. All of it
 * stays faint, so that the rings under falling meteors are the brightest marks
 * on the deck. The lines that glow are geometry (deck-lights.ts).
 */
import { repeatableChance } from "../../core/values/random";
import { openCanvas, type Pen } from "../../engine/scene/painting";

const TURN = Math.PI * 2;
/** Where the ring seams run, as shares of the deck's radius. */
export const DECK_SEAMS = [0.2, 0.42, 0.64, 0.84, 0.97] as const;
/** Plates in each band between two seams; every other band is set half a plate over. */
const PLATES = [12, 18, 24, 36] as const;

interface Plate {
  band: number;
  number: number;
  inner: number;
  outer: number;
  from: number;
  to: number;
  /** Some carry something: a grating, a hatch or their number. */
  bears: "grating" | "hatch" | "number" | undefined;
}

/** The deck's radius in a picture 1024 across. */
const RADIUS = 512 * 0.995;

/** The deck as a square picture; the same at every painting. */
export function paintDeck(size: number): Pen {
  const pen = openCanvas(size, size);
  const draw = repeatableChance(7331);
  const metal = pen.createRadialGradient(size / 2, size / 2, 0, size / 2, size / 2, size / 2);
  metal.addColorStop(0, "#5b6b80");
  metal.addColorStop(0.55, "#46546a");
  metal.addColorStop(0.9, "#323d4e");
  metal.addColorStop(1, "#262f3c");
  pen.fillStyle = metal;
  pen.fillRect(0, 0, size, size);

  // From here on lengths are those of a deck 1024 across, with its centre at 0.
  pen.translate(size / 2, size / 2);
  pen.scale(size / 1024, size / 1024);
  const plates = layPlates();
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

/** Writes the plates' numbers on a painted deck, once their font is there. */
export async function numberPlates(pen: Pen): Promise<void> {
  const font = "700 15px Tektur, sans-serif";
  // Without the font they are written in a plain one.
  await document.fonts.load(font).catch(() => {});
  pen.font = font;
  pen.textAlign = "center";
  pen.fillStyle = "rgb(205 225 250 / 0.2)";
  for (const plate of layPlates()) {
    if (plate.bears !== "number") continue;
    pen.save();
    const middle = turnTo(pen, plate);
    // Upright for the pilot, who looks from the near side.
    pen.rotate(Math.sin(middle) < 0 ? Math.PI / 2 : -Math.PI / 2);
    pen.fillText(`${"ABCD"[plate.band]}${String(plate.number + 1).padStart(2, "0")}`, 0, 5);
    pen.restore();
  }
}

/**
 * How rough the deck is, from polished black to matt white: plates differ, and
 * the polished ones show the sky.
 */
export function paintDeckPolish(size: number): Pen {
  const pen = openCanvas(size, size);
  const draw = repeatableChance(1907);
  pen.fillStyle = "#d0d0d0";
  pen.fillRect(0, 0, size, size);
  pen.translate(size / 2, size / 2);
  pen.scale(size / 1024, size / 1024);
  for (const { band, inner, outer, from, to } of layPlates()) {
    // In the middle a lamp hangs over the deck; polished plates would show it as a spot.
    const grey = (band === 0 ? 190 : 95) + (band === 0 ? 50 : 130) * draw();
    sector(pen, inner + 2, outer - 2, from + 2 / outer, to - 2 / outer);
    pen.fillStyle = `rgb(${grey} ${grey} ${grey})`;
    pen.fill();
  }
  for (let i = 0; i < 500; i++) {
    const [angle, distance] = [draw() * TURN, Math.sqrt(draw()) * RADIUS];
    const smear = 8 + 46 * draw();
    pen.fillStyle = draw() < 0.5 ? "rgb(60 60 60 / 0.12)" : "rgb(255 255 255 / 0.12)";
    pen.beginPath();
    pen.ellipse(Math.cos(angle) * distance, Math.sin(angle) * distance, smear, smear / 3, angle, 0, TURN);
    pen.fill();
  }
  return pen;
}

function layPlates(): Plate[] {
  const draw = repeatableChance(2609);
  return PLATES.flatMap((count, band) =>
    Array.from({ length: count }, (_, number) => {
      const from = ((number + (band % 2 ? 0.5 : 0)) / count) * TURN;
      const [inner, outer] = [DECK_SEAMS[band] as number, DECK_SEAMS[band + 1] as number];
      // The innermost plates bear no numbers, and those on the diagonals have the chevrons.
      const bears = (["grating", "hatch", "number"] as const)[Math.floor(draw() * 4)];
      const free = band > 0 || (number % 3 !== 1 && bears !== "number");
      return {
        band,
        number,
        inner: inner * RADIUS,
        outer: outer * RADIUS,
        from,
        to: from + TURN / count,
        bears: free ? bears : undefined,
      };
    }),
  );
}

/** Moves the pen to the middle of a plate, its x axis outwards; returns the angle. */
function turnTo(pen: Pen, { inner, outer, from, to }: Plate): number {
  const middle = (from + to) / 2;
  pen.rotate(middle);
  pen.translate((inner + outer) / 2, 0);
  return middle;
}

/** Each plate has its own shade, as if it had been replaced at some time. */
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
  turnTo(pen, plate);
  if (plate.bears === "grating") {
    pen.fillStyle = "rgb(4 7 13 / 0.34)";
    for (let i = -3; i <= 3; i++) pen.fillRect(-16, i * 5 - 1, 32, 2);
  } else if (plate.bears === "hatch") {
    pen.beginPath();
    pen.roundRect(-13, -9, 26, 18, 4);
    pen.fillStyle = "rgb(4 7 13 / 0.2)";
    pen.fill();
    stroke(pen, 1, "rgb(190 215 250 / 0.2)");
  }
  pen.restore();
}

/** The joint at a plate's first edge: dark, with a light bevel beside it. */
function paintJoint(pen: Pen, { inner, outer, from }: Plate): void {
  spoke(pen, from, inner, outer, 2.2, "rgb(4 7 13 / 0.42)");
  spoke(pen, from + 2 / outer, inner, outer, 1, "rgb(190 215 250 / 0.14)");
}

/** Faint specks of dust and scratches. */
function paintWear(pen: Pen, draw: () => number): void {
  for (let i = 0; i < 2600; i++) {
    const angle = draw() * TURN;
    const distance = Math.sqrt(draw()) * RADIUS;
    const size = 0.5 + 1.1 * draw();
    pen.fillStyle = draw() < 0.5 ? "rgb(200 220 245 / 0.06)" : "rgb(4 7 13 / 0.14)";
    pen.fillRect(Math.cos(angle) * distance, Math.sin(angle) * distance, size * (1 + 4 * draw()), size);
  }
}

/** Double chevrons on the diagonals lead to the landing place. */
function paintChevrons(pen: Pen): void {
  for (let i = 0; i < 4; i++) {
    pen.save();
    pen.rotate(TURN / 8 + (i * TURN) / 4);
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

/** Amber dashes that warn of the edge. */
function paintEdgeMarks(pen: Pen): void {
  for (let i = 0; i < 72; i += 2) {
    pen.beginPath();
    pen.arc(0, 0, 0.935 * RADIUS, (i / 72) * TURN, ((i + 1) / 72) * TURN);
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
  pen.arc(0, 0, radius, 0, TURN);
  stroke(pen, width, color);
}

function spoke(pen: Pen, angle: number, from: number, to: number, width: number, color: string): void {
  const [x, y] = [Math.cos(angle), Math.sin(angle)];
  pen.beginPath();
  pen.moveTo(x * from, y * from);
  pen.lineTo(x * to, y * to);
  stroke(pen, width, color);
}
