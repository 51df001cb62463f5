/** Renders the pictures of all ships and guns for the menus: the game's own models on a transparent background. */
import { fileURLToPath } from "node:url";
import { chromium, type Page } from "playwright";
import sharp from "sharp";
import { createServer } from "vite";
import { HEROES } from "../../../app/game/core/tables/ships.data.ts";
import { WEAPON_IDS } from "../../../app/game/core/tables/weapons.data.ts";
import { CHROMIUM_OPTIONS } from "../../../test/chromium-options.ts";
import type { WriteAsset } from "../make-assets.ts";
import type { Shot } from "../ship-studio/studio.ts";

const ROOT = fileURLToPath(new URL("../../..", import.meta.url));
const WIDTH = 640;
const HEIGHT = 400;

async function photograph(page: Page, shot: Shot): Promise<Buffer> {
  // The shot is written into the expression as JSON, which the page then runs. The result is a
  // data URL, whose part after the comma is the picture.
  const url: string = await page.evaluate(`shoot(${JSON.stringify(shot)})`);
  const photo = sharp(Buffer.from(url.split(",")[1] ?? "", "base64")).trim({ threshold: 5 });
  // The empty border is already trimmed, so small and large models fill the frame alike. "contain"
  // keeps their proportions and pads the rest with transparency.
  const fitted = sharp(await photo.png().toBuffer()).resize(WIDTH, HEIGHT, {
    fit: "contain",
    background: { r: 0, g: 0, b: 0, alpha: 0 },
  });
  return fitted.png({ palette: true, quality: 95 }).toBuffer();
}

export default async function makeShipPictures(writeAsset: WriteAsset): Promise<void> {
  // Port 0 lets the system pick a free port, so the address is only known after `listen`.
  const server = await createServer({
    configFile: false,
    root: ROOT,
    logLevel: "warn",
    server: { port: 0, hmr: false },
  });
  await server.listen();
  const browser = await chromium.launch(CHROMIUM_OPTIONS);
  try {
    const page = await browser.newPage();
    await page.goto(`${server.resolvedUrls?.local[0]}tools/assets/ship-studio/index.html`);
    // The page can finish loading before its script has set `shoot`, and calling it too early
    // would fail.
    await page.waitForFunction("window.shoot");
    for (const { id: ship, previewSprite } of HEROES) {
      const picture = await photograph(page, { ship, around: 34, up: 30 });
      await writeAsset(previewSprite.replace("assets/", ""), picture);
    }
    for (const gun of WEAPON_IDS) {
      const picture = await photograph(page, { gun, around: 44, up: 26 });
      await writeAsset(`weapons/turret-${gun}.png`, picture);
    }
  } finally {
    // This also runs when a picture fails. Otherwise the browser and the server would stay open
    // and could keep the process from ending.
    await browser.close();
    await server.close();
  }
}
