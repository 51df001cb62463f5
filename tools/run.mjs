/**
 * The one entry for playing, testing and building: `node tools/run.mjs COMMAND`. Behind `build` and `start` the name of a
 * portal may stand.
 * It first installs what is missing, so that a fresh clone needs Node and nothing else.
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
/** Whatever stands behind these is read by their own files. */
const WITH_OWN_WORDS = ["assets", "curve"];
const VITEST = ["node_modules/vitest/vitest.mjs", "run"];

/** Minutes after which a stage counts as hanging. It is ended then, so that its output is seen. */
const STAGE_LIMIT = 30;

const totals = { passed: 0, failed: 0 };

/** @param {string} path */
function readJson(path) {
  try {
    return JSON.parse(readFileSync(path, "utf8"));
  } catch {
    return undefined;
  }
}

/** Installs the packages when one that package-lock.json names is missing or of another version. */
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
    return false;
  }
}

/** Runs a Node program and prints one line; what it said itself is shown only when it fails. */
function stage(name, args, summary = (_passed) => "") {
  const start = performance.now();
  return new Promise((resolve) => {
    const child = spawn(process.execPath, args, { stdio: ["ignore", "pipe", "pipe"], timeout: STAGE_LIMIT * 60_000 });
    const output = [];
    child.stdout.on("data", (chunk) => output.push(chunk));
    child.stderr.on("data", (chunk) => output.push(chunk));
    child.on("close", (code) => {
      const seconds = ((performance.now() - start) / 1000).toFixed(1);
      if (code !== 0) console.log(`\n${Buffer.concat(output).toString().trimEnd()}\n`);
      console.log(
        `${code === 0 ? "ok    " : "FAILED"} ${name.padEnd(9)} ${seconds.padStart(6)} s  ${summary(code === 0)}`.trimEnd(),
      );
      resolve(code === 0);
    });
  });
}

/** Runs the tests of one of Vitest's projects and adds them to the totals. */
async function tests(project) {
  const folder = mkdtempSync(join(tmpdir(), "kalvion-report-"));
  const file = join(folder, "report.json");
  const reporters = ["--reporter=default", "--reporter=json", `--outputFile.json=${file}`];
  const passed = await stage(project, [...VITEST, `--project=${project}`, ...reporters], () => {
    const report = readJson(file);
    if (!report) return "no report";
    // A file that cannot even be read holds no tests, but has failed all the same.
    const unread = report.testResults.filter((result) => result.status === "failed" && !result.assertionResults.length);
    const failed = report.numFailedTests + unread.length;
    totals.passed += report.numPassedTests;
    totals.failed += failed;
    return `${report.numPassedTests} passed, ${failed} failed`;
  });
  rmSync(folder, { recursive: true, force: true });
  return passed;
}

async function check() {
  const lintHint = (passed) => (passed ? "" : "(npx biome check --write mends what it can)");
  const results = await Promise.all([stage("types", TSC), stage("lint", BIOME, lintHint), tests("rules")]);
  return results.every(Boolean);
}

/** Builds the page for the website, or for a portal. */
function build(portal) {
  if (!portal) return stage("build", VITE_BUILD);
  const isForTrying = !process.env.VITE_PORTAL_KIT;
  return stage("build", [...VITE_BUILD, `--mode=${portal}`], () =>
    isForTrying ? "without VITE_PORTAL_KIT: to be tried here, not to be uploaded" : "",
  );
}

/** Builds the page unless the last build is newer than everything that goes into it. */
async function buildIfStale(portal) {
  const time = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  const sources = [
    "package-lock.json",
    "vite.config.ts",
    "tools/vite-plugins.ts",
    "tools/web-app.ts",
    "tools/portal-page.ts",
    "app",
  ];
  for (const name of readdirSync("app", { recursive: true })) sources.push(join("app", name));
  const built = time(portal ? `dist-${portal}/index.html` : "dist/index.html");
  return sources.every((path) => time(path) < built) || (await build(portal));
}

let readsTypeScript = false;

/** Runs a TypeScript file in this very process. */
async function run(file) {
  if (!readsTypeScript) (await import("tsx/esm/api")).register(); // a second time would translate everything twice
  readsTypeScript = true;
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
    const results = [await check()];
    const browser = hasChromium();
    if (browser) results.push(await tests("page"));
    const built = await build();
    if (browser && built) results.push(await tests("journeys"));
    console.log(`\n${totals.passed} passed, ${totals.failed} failed`);
    return browser && built && results.every(Boolean);
  },
  bench: async () => (await run("./bench-service.ts")) && hasChromium() && (await buildIfStale()) && run("./bench.ts"),
  curve: async () => hasChromium() && run("./curve.ts"),
  assets: async () => hasChromium() && run("./assets.ts"),
};

process.chdir(ROOT);
const [, , name, portal] = process.argv;
const command = commands[name];
const mayFollow = WITH_OWN_WORDS.includes(name) || (PORTALS.includes(portal) && command?.length > 0);
if (!command || (portal && !mayFollow)) {
  console.error(`Say one of: ${Object.keys(commands).join(", ")}; or build or start with ${PORTALS.join(" or ")}`);
  process.exit(2);
}
installPackages();
if (!(await command(portal))) process.exitCode = 1;
