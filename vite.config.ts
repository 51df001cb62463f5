import { fileURLToPath } from "node:url";
import { defineConfig } from "vite";
import { declarePolicy } from "./tools/content-policy.ts";
import { isPortal, portalPage } from "./tools/portal-page.ts";
import { besideTheBundle, fetchEarly, onlineService } from "./tools/vite-plugins.ts";
import { releaseVersion, webApp } from "./tools/web-app.ts";

/** In full: building looks for a page from here, live reload from its root. */
const pageAt = (name: string) => fileURLToPath(new URL(`app/${name}`, import.meta.url));

export default defineConfig(({ mode }) => ({
  root: "app",
  base: "./",
  appType: "mpa", // a missing file is missing, and not the start page
  publicDir: false,
  build: {
    outDir: isPortal(mode) ? `../dist-${mode}` : "../dist",
    emptyOutDir: true,
    assetsDir: "code",
    // The first picture waits for the style sheet, and fonts in it would make that twice as large.
    assetsInlineLimit: (file) => (file.endsWith(".woff2") ? false : undefined),
    modulePreload: { polyfill: false }, // both pages would load it as a file of its own
    rolldownOptions: {
      input: isPortal(mode) ? pageAt("index.html") : [pageAt("index.html"), pageAt("install.html")],
      // Open pages know their build by the name of its first script, and load a newer one by themselves.
      output: {
        // Chromium then reads all functions while the page loads. Else a run's first frames wait for hundreds of them.
        postBanner: "//# allFunctionsCalledOnLoad",
        hashCharacters: "hex",
        entryFileNames: ({ name }) => (name === "index" ? "code/game/bundle-[hash:10].js" : "code/[name]-[hash].js"),
      },
    },
  },
  server: { port: Number(process.env.PORT || 8787), strictPort: true, host: process.env.HOST || "127.0.0.1" },
  plugins: [
    onlineService(process.env.KALVION_DATA || ".data", process.env.KALVION_DATABASE),
    declarePolicy(),
    portalPage(),
    fetchEarly(),
    releaseVersion(),
    webApp(),
    besideTheBundle(),
  ],
}));
