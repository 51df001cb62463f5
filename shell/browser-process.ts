/** Starts the Chrome, Edge or Chromium which the player has, so that it looks like the game and not like a browser. */
import { type ChildProcess, spawn } from "node:child_process";
import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findChromium } from "../tools/chromium.mjs";

const FLAGS = [
  "--class=Kalvion",
  "--remote-debugging-pipe",
  "--test-type", // without it some of these show a banner
  "--no-first-run",
  "--no-default-browser-check",
  "--hide-crash-restore-bubble",
  "--disable-search-engine-choice-screen",
  "--disable-features=Translate",
  "--disable-extensions",
  "--disable-sync",
  "--disable-background-networking",
  "--password-store=basic", // the player's own keyring would ask for its password
  "--use-mock-keychain",
  "--autoplay-policy=no-user-gesture-required",
  "--enable-unsafe-swiftshader", // draws also where there is no graphics card
];

/** Tools from outside find their port in the profile's file `DevToolsActivePort`. */
const HIDDEN_FLAGS = ["--headless=new", "--remote-debugging-port=0"];

/** A new profile begins with the wish that nobody offers to keep passwords. */
function prepareProfile(folder: string): void {
  const file = join(folder, "Default", "Preferences");
  if (existsSync(file)) return;
  mkdirSync(join(folder, "Default"), { recursive: true });
  const wishes = { credentials_enable_service: false, profile: { password_manager_enabled: false } };
  writeFileSync(file, JSON.stringify(wishes));
}

export interface BrowserStart {
  /** Its profile. */
  folder: string;
  /** What the window shows first. */
  page: string;
  isHidden: boolean;
  flags: readonly string[];
}

/** The browser's process, and what it has complained about so far. */
export function startBrowser({ folder, page, isHidden, flags }: BrowserStart): [ChildProcess, () => string] {
  const program = findChromium();
  if (!program) {
    throw new Error(
      "Kalvion's window needs Chrome, Edge or Chromium: install one, or set KALVION_CHROMIUM to its path.",
    );
  }
  prepareProfile(folder);
  const own = [`--app=${page}`, `--user-data-dir=${folder}`, ...(isHidden ? HIDDEN_FLAGS : [])];
  if (process.getuid?.() === 0) own.push("--no-sandbox"); // root cannot have one
  const browser = spawn(program, [...FLAGS, ...own, ...flags], { stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"] });
  let complaints = "";
  browser.stderr?.setEncoding("utf8").on("data", (text: string) => {
    complaints = (complaints + text).slice(-2000);
  });
  return [browser, () => complaints.trim()];
}
