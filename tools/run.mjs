/**
 * Runs the project's commands: `node tools/run.mjs COMMAND`. `build` and `start` also take the name of a portal.
 * Missing packages are installed first, so a fresh clone only needs Node.
 */
import { spawn, spawnSync } from "node:child_process";
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { ensureChromium } from "./chromium.mjs";

const ROOT = fileURLToPath(new URL("..", import.meta.url));
const BIOME = ["node_modules/@biomejs/biome/bin/biome", "check", "--error-on-warnings"];
const TSC = ["node_modules/typescript/bin/tsc", "--noEmit"];
const VITE_BUILD = ["node_modules/vite/bin/vite.js", "build", "--logLevel=warn"];
const PORTALS = ["crazygames", "y8"];
/** Commands whose scripts parse further arguments themselves. */
const WITH_OWN_ARGUMENTS = ["assets", "curve"];
const VITEST = ["node_modules/vitest/vitest.mjs", "run"];

/** A stage that hangs is killed after this time, so that its output gets printed. */
const STAGE_TIMEOUT_MINUTES = 30;

const totals = { passed: 0, failed: 0 };

/** @param {string} path */
function readJson(path) {
  try {
    return JSON.parse(readFileSync(path, "utf8"));
  } catch {
    return undefined;
  }
}

/** Stops before an older Node.js installs packages: those would not run in a newer one either. */
function checkNode() {
  const [major = 0, minor = 0] = process.versions.node.split(".").map(Number);
  if (major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)) return;
  console.error(`Kalvion needs Node.js 20.19+ or 22.12+. This is ${process.versions.node}.`);
  process.exit(1);
}

/** Installs the packages if any of them is missing or doesn't match package-lock.json. */
function installPackages() {
  const installed = readJson("node_modules/.package-lock.json")?.packages ?? {};
  const isMissing = ([path, wanted]) =>
    path && !wanted.optional && !wanted.devOptional && installed[path]?.version !== wanted.version;
  if (!Object.entries(readJson("package-lock.json").packages).some(isMissing)) return;
  console.log("Installing packages …");
  const npm = spawnSync("npm", ["ci", "--include=dev", "--loglevel=error"], {
    stdio: ["ignore", "inherit", "inherit"],
    shell: process.platform === "win32",
  });
  if (npm.status !== 0) process.exit(1);
}

function hasChromium() {
  try {
    return Boolean(ensureChromium());
  } catch (error) {
    console.error(error.message);
    totals.failed++;
    return false;
  }
}

/** Runs a Node program and prints one line about it. The program's own output is only shown if it fails. */
function stage(name, args, summary = (_passed) => "") {
  const start = performance.now();
  return new Promise((resolve) => {
    const child = spawn(process.execPath, args, {
      stdio: ["ignore", "pipe", "pipe"],
      timeout: STAGE_TIMEOUT_MINUTES * 60_000,
    });
    const output = [];
    child.stdout.on("data", (chunk) => output.push(chunk));
    child.stderr.on("data", (chunk) => output.push(chunk));
    child.on("close", (code) => {
      const passed = code === 0;
      const seconds = ((performance.now() - start) / 1000).toFixed(1);
      if (!passed) console.log(`\n${Buffer.concat(output).toString().trimEnd()}\n`);
      const failedBefore = totals.failed;
      const result = `${passed ? "ok    " : "FAILED"} ${name.padEnd(9)} ${seconds.padStart(6)} s  ${summary(passed)}`;
      console.log(result.trimEnd());
      if (!passed && totals.failed === failedBefore) totals.failed++; // no test failed, but the stage itself
      resolve(passed);
    });
  });
}

/** Runs one of the Vitest projects and adds its results to the totals. */
async function tests(project) {
  const folder = mkdtempSync(join(tmpdir(), "kalvion-report-"));
  const file = join(folder, "report.json");
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${file}`];
  const passed = await stage(project, [...VITEST, `--project=${project}`, ...reporters], () => {
    const report = readJson(file);
    if (!report) return "no report";
    // A test file that fails to load reports no tests, but counts as a failure.
    const broken = report.testResults.filter((result) => result.status === "failed" && !result.assertionResults.length);
    const failed = report.numFailedTests + broken.length;
    totals.passed += report.numPassedTests;
    totals.failed += failed;
    return `${report.numPassedTests} passed, ${failed} failed`;
  });
  rmSync(folder, { recursive: true, force: true });
  return passed;
}

async function check() {
  const lintHint = (passed) => (passed ? "" : "(npx biome check --write fixes what it can)");
  const results = await Promise.all([stage("types", TSC), stage("lint", BIOME, lintHint), tests("rules")]);
  return results.every(Boolean);
}

/** Builds the page for the website or for a portal. */
function build(portal) {
  if (!portal) return stage("build", VITE_BUILD);
  const isTrialBuild = !process.env.VITE_PORTAL_KIT;
  return stage("build", [...VITE_BUILD, `--mode=${portal}`], () =>
    isTrialBuild ? "without VITE_PORTAL_KIT: for local testing only, not for upload" : "",
  );
}

/** Builds the page unless the last build is newer than all of its sources. */
async function buildIfStale(portal) {
  const time = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  const sources = ["package-lock.json", "vite.config.ts"];
  for (const folder of ["app", "tools/vite"]) {
    sources.push(folder, ...readdirSync(folder, { recursive: true }).map((name) => join(folder, name)));
  }
  const built = time(portal ? `dist-${portal}/index.html` : "dist/index.html");
  return sources.every((path) => time(path) < built) || (await build(portal));
}

let isTsxRegistered = false;

/** Runs a TypeScript file in this process. */
async function run(file) {
  if (!isTsxRegistered) (await import("tsx/esm/api")).register(); // registering twice would compile everything twice
  isTsxRegistered = true;
  await import(file);
  return true;
}

const commands = {
  start: async (portal) => (await buildIfStale(portal)) && run(portal ? "./try-portal.ts" : "../service/main.ts"),
  async dev() {
    const { createServer } = await import("vite");
    const server = await createServer();
    await server.listen();
    server.printUrls();
    return true;
  },
  desktop: async () => (await buildIfStale()) && run("../shell/main.ts"),
  check,
  build,
  async test() {
    const results = [await check(), await tests("service")];
    const browser = hasChromium();
    if (browser) results.push(await tests("page"));
    const built = await build();
    if (browser && built) results.push(await tests("journeys"));
    console.log(`\n${totals.passed} passed, ${totals.failed} failed`);
    return browser && built && results.every(Boolean);
  },
  bench: async () =>
    (await run("./bench/service.ts")) && hasChromium() && (await buildIfStale()) && run("./bench/game.ts"),
  curve: async () => hasChromium() && run("./curve/campaign.ts"),
  assets: async () => hasChromium() && run("./assets/make-assets.ts"),
};

process.chdir(ROOT);
const [, , name, portal] = process.argv;
const command = commands[name];
const isValidArgument = WITH_OWN_ARGUMENTS.includes(name) || (PORTALS.includes(portal) && command?.length > 0);
if (!command || (portal && !isValidArgument)) {
  console.error(`Commands: ${Object.keys(commands).join(", ")}. "build" and "start" accept ${PORTALS.join(" or ")}.`);
  process.exit(2);
}
checkNode();
installPackages();
try {
  if (!(await command(portal))) process.exitCode = 1;
} catch (error) {
  // From `dev` or a portal's build. The service and the desktop window explain their errors themselves.
  if (!/already in use|is taken/.test(error.message)) throw error;
  console.error(`Port ${process.env.PORT || 8787} is taken. Set PORT to another one.`);
  process.exit(1);
}
