/**
 * Measures the campaign's difficulty: bots fly through it in the real game, much faster than real time, and one row per
 * sector shows how hard it was. `npm run curve -- idle 1 30 35` uses the bot "idle", one of them, for sectors 30 to 35.
 */
import { fileURLToPath } from "node:url";
import { chromium } from "playwright";
import { createServer } from "vite";
import { CHROMIUM_OPTIONS } from "../../test/chromium-options.ts";
import { onlineService } from "../vite/plugins.ts";
import type { Flight } from "./pilot.ts";

const [kind = "decent", count = "2", first = "1", last = "51"] = process.argv.slice(3);
const PILOT = fileURLToPath(new URL("pilot.ts", import.meta.url));
/** After this many lost runs the bot gives up on a sector. */
const MAX_ATTEMPTS = 20;

const server = await createServer({
  configFile: false,
  root: "app",
  appType: "mpa",
  publicDir: false,
  logLevel: "error",
  plugins: [onlineService()],
  optimizeDeps: { entries: ["main.ts"] },
  server: { host: "127.0.0.1", port: 0, hmr: false, ws: false, fs: { strict: false } },
});
await server.listen();
const browser = await chromium.launch(CHROMIUM_OPTIONS);

async function fly(pilot: number): Promise<void> {
  const page = await browser.newPage({ viewport: { width: 480, height: 270 } });
  page.on("pageerror", (error) => console.error(error));
  await page.addInitScript("requestAnimationFrame = () => 0");
  // The bot's own script opens the game.
  await page.route("**/main.ts", (route) => route.fulfill({ contentType: "text/javascript", body: "" }));
  await page.goto(server.resolvedUrls?.local[0] ?? "");
  await page.evaluate(
    `import("/@fs${PILOT}").then((module) => (pilot = module).open(${pilot}, "${kind}", ${Number(first)}))`,
  );
  let attempts: Flight[] = [];
  for (;;) {
    const flight = await page.evaluate<Flight>("pilot.flySector()");
    attempts.push(flight);
    const hasGivenUp = attempts.length === MAX_ATTEMPTS;
    if (flight.lostBy && !hasGivenUp) continue;
    printRow(pilot, attempts);
    if (flight.isLast || hasGivenUp || flight.sector === Number(last)) break;
    attempts = [];
  }
  await page.close();
}

const toRow = (cells: readonly (string | number)[]) => cells.map((cell) => String(cell).padStart(9)).join("");

function printRow(pilot: number, attempts: Flight[]): void {
  const sum = (part: "minutes" | "earned" | "spent") => attempts.reduce((total, flight) => total + flight[part], 0);
  const { sector, hull, carrier, boss, gear } = attempts.at(-1) as Flight;
  const percent = (share: number) => `${Math.round(100 * share)}%`;
  const figures = [pilot, sector, attempts.length, sum("minutes").toFixed(1), sum("earned"), sum("spent")];
  const losses = new Set(attempts.map(({ lostBy }) => lostBy).filter(Boolean));
  console.log(
    toRow([...figures, percent(hull), percent(carrier), boss.toFixed(0)]),
    ` ${[gear, ...losses].join(". ")}`,
  );
}

// "hull" and "carrier" are the lowest values in the last attempt, "boss" is the length of its boss fight in seconds.
const head = ["pilot", "sector", "attempts", "minutes", "earned", "spent", "hull", "carrier", "boss"];
console.log(toRow(head), " gear, and the causes of lost runs");
await Promise.all(Array.from({ length: Number(count) }, (_, i) => fly(i + 1)));
await browser.close();
await server.close();
