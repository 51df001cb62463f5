/** The Hangar and the Ship colors pages, with their rotating ship. */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { page as browser, userEvent } from "vitest/browser";
import { drawFrames, openGame } from "../../../../test/open-game";
import { paintShipPart } from "../../combat/ships/ship-colours";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { createDefaultProgress, progress } from "../../core/state/progress";
import { STORAGE_KEY } from "../../core/tables/constants";
import { createCanvas } from "../../engine/scene/canvas-textures";
import { turntable } from "./ship-turntable";

// The game is opened once for the whole file, so progress, the viewport and the turntable carry
// over from test to test unless they are reset.
beforeAll(() => openGame(1, { drawn: true }));

// Writes the defaults into the existing progress object, because the other modules hold a
// reference to it. The name and account id are kept from before the reset.
beforeEach(() => {
  const { playerName, accountId } = progress;
  Object.assign(progress, createDefaultProgress(), { playerName, accountId, tutorialComplete: true });
  // Object.assign can't remove a key that the defaults lack, so colours painted by an earlier test
  // have to be deleted explicitly.
  delete progress.shipColors;
  ops.openMenu();
});

/**
 * Draws a frame first, so that the canvas holds the current colours and angle before its pixels
 * are read.
 */
function measureShip() {
  drawFrames(1);
  const canvas = document.querySelector(".dv-page.active canvas.dv-turntable") as HTMLCanvasElement;
  return measure(canvas.getContext("2d") as CanvasRenderingContext2D);
}

/** Counts the opaque pixels and averages their colour. */
function measure(pen: CanvasRenderingContext2D): { pixels: number; red: number; blue: number } {
  // The data has four bytes per pixel: red, green, blue and alpha. The loop therefore steps by 4
  // and finds alpha at i + 3.
  const { data } = pen.getImageData(0, 0, pen.canvas.width, pen.canvas.height);
  const sum = { pixels: 0, red: 0, blue: 0 };
  for (let i = 0; i < data.length; i += 4) {
    // Skips the background, soft glows and blended edges, which would distort the average colour.
    if ((data[i + 3] as number) < 250) continue;
    sum.pixels++;
    sum.red += data[i] as number;
    sum.blue += data[i + 2] as number;
  }
  // With no opaque pixel the averages are 0 / 0, that is NaN, and comparisons with them fail the
  // test.
  return { pixels: sum.pixels, red: sum.red / sum.pixels, blue: sum.blue / sum.pixels };
}

// At a yaw of a quarter turn the ship is seen from the side. If it were too long for the narrow
// canvas, its body would reach the first or last column and leave a nearly opaque pixel there.
test.each(["hangar", "pilot"] as const)("on phones the view fits a ship seen from the side: %s", async (menuPage) => {
  await browser.viewport(390, 844);
  progress.hero = "lunar";
  ops.openMenuPage(menuPage);
  turntable.yaw = Math.PI / 2;
  drawFrames(1);
  const canvas = document.querySelector(".dv-page.active canvas.dv-turntable") as HTMLCanvasElement;
  const pen = canvas.getContext("2d") as CanvasRenderingContext2D;
  for (const x of [0, canvas.width - 1]) {
    const { data } = pen.getImageData(x, 0, 1, canvas.height);
    // The filter keeps each fourth byte, the alpha values of the column. Faint glow may touch the
    // edge, the solid ship may not.
    expect(Math.max(...data.filter((_, i) => i % 4 === 3))).toBeLessThan(250);
  }
  // Gives the tests that follow a wide viewport again.
  await browser.viewport(1366, 768);
});

test("the ship has a transparent background, rotates by itself and by dragging, and stops on other pages", () => {
  ops.openMenuPage("hangar");
  const { pixels } = measureShip();
  const canvas = document.querySelector(".dv-page.active canvas.dv-turntable") as HTMLCanvasElement;
  // An empty canvas would fail the lower limit, and an opaque background would fail the upper one.
  expect(pixels / (canvas.width * canvas.height)).toBeGreaterThan(0.02);
  expect(pixels / (canvas.width * canvas.height)).toBeLessThan(0.5);

  const pointer = (type: string, clientX: number) => new PointerEvent(type, { clientX, bubbles: true });
  const before = turntable.yaw;
  // The press goes to the canvas but the move and release go to the window, so a drag has to keep
  // working when the pointer is no longer over the canvas.
  canvas.dispatchEvent(pointer("pointerdown", 100));
  window.dispatchEvent(pointer("pointermove", 200));
  // Moving from 100 to 200 is 100 pixels, which turns the ship by 1.2 radians, or 0.012 per pixel.
  expect(turntable.yaw).toBeCloseTo(before + 1.2);
  window.dispatchEvent(pointer("pointerup", 200));
  drawFrames(1);
  // After the release a single frame must already add some rotation of its own.
  expect(turntable.yaw).toBeGreaterThan(before + 1.2);

  ops.openMenuPage("shop");
  const { yaw } = turntable;
  drawFrames(2);
  expect(turntable.yaw).toBe(yaw);
});

// The offer button is looked up once and used across redraws, which works because lit-html updates
// the existing element. The pips are counted anew at each call.
test("a click buys an affordable ship upgrade, and the list shows it", () => {
  ops.openMenuPage("hangar");
  const offer = document.querySelector<HTMLButtonElement>("[data-ship-skill='scout:reactor']") as HTMLButtonElement;
  const pips = () => document.querySelectorAll(".dv-list [data-hero=scout] .dv-pips .lit").length;
  progress.coins = 839;
  ops.renderMenus();
  expect([offer.disabled, offer.textContent, pips()]).toEqual([true, expect.stringContaining("840 coins"), 0]);
  progress.coins = 840;
  ops.renderMenus();
  offer.click();
  // The button is disabled again, this time because the upgrade is owned. No redraw is requested
  // here, so the purchase itself must have caused one.
  expect([offer.disabled, offer.textContent, pips()]).toEqual([true, expect.stringContaining("Installed"), 1]);
});

test("swatches and hex codes paint the ship, and an invalid code shows a hint", async () => {
  ops.openMenuPage("colors");
  const white = measureShip();
  await userEvent.click(browser.getByLabelText("Frame / Hull: Nova Red"));
  const red = measureShip();
  // Red minus blue measures the tint, which a mere change in brightness affects far less than red
  // alone.
  expect(red.red - red.blue).toBeGreaterThan(white.red - white.blue + 30);
  expect(JSON.parse(localStorage.getItem(STORAGE_KEY) ?? "{}").shipColors.frame).toBe("#ff4d5e");

  const code = browser.getByLabelText("Wings hex color");
  const field = code.element() as HTMLInputElement;
  await userEvent.fill(code, "4AF6FF");
  // A code without "#" is accepted while typing and stored in lower case with "#", but the field
  // keeps the typed text until Enter tidies it.
  expect([progress.shipColors?.wings, field.value]).toEqual(["#4af6ff", "4AF6FF"]);
  await userEvent.keyboard("{Enter}");
  expect(field.value).toBe("#4AF6FF");
  await userEvent.fill(code, "#4af");
  // A three-digit code is refused: the last valid colour stays stored, and leaving the field
  // brings it back.
  expect([progress.shipColors?.wings, field.ariaInvalid]).toEqual(["#4af6ff", "true"]);
  await userEvent.keyboard("{Enter}");
  expect(document.getElementById("shipColorsStatus")?.textContent).toContain("six-digit hex color");
  field.blur();
  expect([field.value, field.ariaInvalid]).toEqual(["#4AF6FF", "false"]);
  await userEvent.click(browser.getByText("Reset Colors"));
  // The field shows the dark plates' own colour, which isn't the stored default.
  expect([progress.shipColors?.frame, field.value]).toEqual(["#eaf8ff", "#2A313D"]);
});

/** Takes the Play page's picture of the ship and returns a small copy. */
async function copyPicture(): Promise<CanvasRenderingContext2D> {
  drawFrames(1);
  clock.skip(500); // the picture is taken once the look has stayed the same for a moment
  drawFrames(1);
  const picture = document.getElementById("dvShipImage") as HTMLImageElement;
  // Waits until the image can be drawn; before that, drawImage might copy nothing.
  await picture.decode();
  const pen = createCanvas(320, 200);
  pen.drawImage(picture, 0, 0, 320, 200);
  return pen;
}

// The first copy is taken before painting, so the two differ in the frame colour.
test("the Play page shows the ship in the pilot's colours", async () => {
  ops.openMenuPage("play");
  const white = measure(await copyPicture());
  paintShipPart("frame", "#ff4d5e");
  const red = measure(await copyPicture());
  expect(red.red - red.blue).toBeGreaterThan(white.red - white.blue + 30);
});

test("on the Play page, the glow of a ship's lamp isn't cut off", async () => {
  progress.shipSkills = { scout: ["autocast"] };
  ops.openMenuPage("play");
  // Reads just the top row of the copy. A glow cut off by the picture's edge would still be strong
  // there, while one that fits has faded to an alpha below 20.
  const { data } = (await copyPicture()).getImageData(0, 0, 320, 1);
  expect(Math.max(...data.filter((_, i) => i % 4 === 3))).toBeLessThan(20);
});
