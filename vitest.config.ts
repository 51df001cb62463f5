import { fileURLToPath } from "node:url";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { TEST_BROWSER } from "./test/chromium-options.ts";
import { onlineService } from "./tools/vite/plugins.ts";

/** Busy machines need this long. Tests wait for the game itself, so these times only end a test that hangs. */
const PATIENCE = { testTimeout: 300_000, hookTimeout: 300_000, expect: { poll: { timeout: 60_000 } } };

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: "rules",
          include: ["{app,shell,tools}/**/*.test.ts"],
          exclude: ["**/*.page.test.ts"],
          ...PATIENCE,
          pool: "threads", // start faster than processes
        },
      },
      {
        test: {
          name: "service",
          include: ["service/**/*.test.ts"],
          ...PATIENCE,
        },
      },
      {
        root: "app",
        appType: "mpa",
        publicDir: false,
        plugins: [onlineService()],
        optimizeDeps: { entries: ["main.ts"] }, // bundles all packages before the first test instead of during it
        test: {
          name: "page",
          include: ["**/*.page.test.ts"],
          setupFiles: [fileURLToPath(new URL("test/separate-storage.ts", import.meta.url))],
          ...PATIENCE,
          maxWorkers: 3, // each renders in software
          retry: 1, // the loading times of files vary, which changes the sequence of random numbers
          sequence: { groupOrder: 1 },
          browser: {
            enabled: true,
            connectTimeout: 300_000, // the packages are bundled first
            headless: true,
            provider: playwright({ launchOptions: TEST_BROWSER }),
            instances: [{ browser: "chromium" }],
            viewport: { width: 960, height: 540 },
            screenshotFailures: false,
          },
        },
      },
      {
        test: {
          name: "journeys",
          include: ["test/**/*.journey.ts"],
          globalSetup: "test/serve.ts",
          ...PATIENCE,
          maxWorkers: 3,
          retry: 1, // with three browsers and no GPU, one of them occasionally can't render
          sequence: { groupOrder: 2 },
        },
      },
    ],
  },
});
