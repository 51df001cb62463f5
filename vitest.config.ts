import { fileURLToPath } from "node:url";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { TEST_BROWSER } from "./test/chromium-options.ts";
import { onlineService } from "./tools/vite-plugins.ts";

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: "rules",
          include: ["{app,service,shell,tools}/**/*.test.ts"],
          exclude: ["**/*.page.test.ts"],
          testTimeout: 30_000, // a busy machine hashes passwords slowly
        },
      },
      {
        root: "app",
        appType: "mpa",
        publicDir: false,
        plugins: [onlineService()],
        optimizeDeps: { entries: ["main.ts"] }, // all packages are found before the first test, not during it
        test: {
          name: "page",
          include: ["**/*.page.test.ts"],
          setupFiles: [fileURLToPath(new URL("test/own-storage.ts", import.meta.url))],
          testTimeout: 30_000,
          hookTimeout: 90_000, // a busy machine takes its time to open the game
          maxWorkers: 3, // each draws without a graphics card
          retry: 1, // files and sounds arrive when they like, and chance goes another way then
          sequence: { groupOrder: 1 },
          browser: {
            enabled: true,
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
          testTimeout: 120_000,
          hookTimeout: 60_000,
          maxWorkers: 3,
          retry: 1, // three browsers without a graphics card: now and then one gets no picture
          sequence: { groupOrder: 2 },
        },
      },
    ],
  },
});
