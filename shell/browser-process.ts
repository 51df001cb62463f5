/** Starts the player's Chrome, Edge or Chromium in a way that looks like a game window, not like a browser. */
import { type ChildProcess, spawn } from "node:child_process";
import { existsSync, mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { findChromium } from "../tools/chromium.mjs";

const FLAGS = [
  "--class=Kalvion",
  "--remote-debugging-pipe",
  "--test-type", // hides warnings about some of these flags
  "--no-first-run",
  "--no-default-browser-check",
  "--hide-crash-restore-bubble",
  "--disable-search-engine-choice-screen",
  "--disable-features=Translate",
  "--disable-extensions",
  "--disable-sync",
  "--disable-background-networking",
  "--password-store=basic", // otherwise the system's keyring may ask for a password
  "--use-mock-keychain",
  "--autoplay-policy=no-user-gesture-required",
  "--enable-unsafe-swiftshader", // allows software rendering without a graphics card
];

/** External tools find the port in the profile's file `DevToolsActivePort`. */
const HIDDEN_FLAGS = ["--headless=new", "--remote-debugging-port=0"];

/** Prepares a new profile so that the browser doesn't offer to save passwords. */
function prepareProfile(folder: string): void {
  const file = join(folder, "Default", "Preferences");
  if (existsSync(file)) return;
  mkdirSync(join(folder, "Default"), { recursive: true });
  const preferences = { credentials_enable_service: false, profile: { password_manager_enabled: false } };
  writeFileSync(file, JSON.stringify(preferences));
}

export interface BrowserOptions {
  /** The folder for the browser's profile. */
  folder: string;
  /** The first page that the window shows. */
  page: string;
  isHidden: boolean;
  flags: readonly string[];
}

/** Returns the browser's process, and a function that returns the last lines of its error output. */
export function startBrowser({ folder, page, isHidden, flags }: BrowserOptions): [ChildProcess, () => string] {
  const executable = findChromium();
  if (!executable) {
    throw new Error(
      "Kalvion's window needs Chrome, Edge or Chromium: install one, or set KALVION_CHROMIUM to its path.",
    );
  }
  prepareProfile(folder);
  const own = [`--app=${page}`, `--user-data-dir=${folder}`, ...(isHidden ? HIDDEN_FLAGS : [])];
  if (process.getuid?.() === 0) own.push("--no-sandbox"); // Chromium refuses to run with one as root
  const browser = spawn(executable, [...FLAGS, ...own, ...flags], {
    stdio: ["ignore", "ignore", "pipe", "pipe", "pipe"],
  });
  let errorOutput = "";
  browser.stderr?.setEncoding("utf8").on("data", (text: string) => {
    errorOutput = (errorOutput + text).slice(-2000);
  });
  return [browser, () => errorOutput.trim()];
}
