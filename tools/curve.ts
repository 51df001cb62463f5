/**
 * Lets pilots fly the whole campaign in the real game, far faster than a player could, and prints how hard each sector
 * was: for whoever changes the balance. `npm run curve -- idle 1 30 35` sends another kind of pilot, so many of them, and
 * only through these sectors.
 */
import { fileURLToPath } from "node:url";
import { chromium } from "playwright";
import { createServer } from "vite";
import { CHROMIUM_OPTIONS } from "../test/chromium-options.ts";
import type { Flight } from "./curve/pilot.ts";
import { onlineService } from "./vite-plugins.ts";

const [kind = "decent", count = "2", first = "1", last = "51"] = process.argv.slice(3);
const PILOT = fileURLToPath(new URL("curve/pilot.ts", import.meta.url));
/** Lost runs after which a sector counts as a wall. */
const MOST_ATTEMPTS = 20;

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
  await page.route("**/main.ts", (route) => route.abort()); // the pilot opens the game himself
  await page.goto(server.resolvedUrls?.local[0] ?? "");
  await page.evaluate(
    `import("/@fs${PILOT}").then((module) => (pilot = module).open(${pilot}, "${kind}", ${Number(first)}))`,
  );
  let attempts: Flight[] = [];
  for (;;) {
    const flight = await page.evaluate<Flight>("pilot.flySector()");
    attempts.push(flight);
    const isWall = attempts.length === MOST_ATTEMPTS;
    if (flight.lostBy && !isWall) continue;
    printRow(pilot, attempts);
    if (flight.isLast || isWall || flight.sector === Number(last)) break;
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

// Of the last attempt: the least that was left of hull and carrier, and how many seconds the boss lived.
const head = ["pilot", "sector", "attempts", "minutes", "earned", "spent", "hull", "carrier", "boss"];
console.log(toRow(head), " gear, and what ended runs");
await Promise.all(Array.from({ length: Number(count) }, (_, i) => fly(i + 1)));
await browser.close();
await server.close();
