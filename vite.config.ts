import { fileURLToPath } from "node:url";
import { defineConfig } from "vite";
import { declarePolicy } from "./tools/vite/content-policy.ts";
import { copyAssets, fetchEarly, onlineService } from "./tools/vite/plugins.ts";
import { isPortal, portalPage } from "./tools/vite/portal-page.ts";
import { releaseVersion, webApp } from "./tools/vite/web-app.ts";

/** Absolute paths, because the build resolves pages from this folder, but the dev server from `root`. */
const pageAt = (name: string) => fileURLToPath(new URL(`app/${name}`, import.meta.url));

export default defineConfig(({ mode }) => ({
  root: "app",
  base: "./",
  appType: "mpa", // missing files return 404 instead of the start page
  publicDir: false,
  build: {
    outDir: isPortal(mode) ? `../dist-${mode}` : "../dist",
    emptyOutDir: true,
    assetsDir: "code",
    // The page isn't shown until the style sheet has loaded, and inlined fonts would double its size.
    assetsInlineLimit: (file) => (file.endsWith(".woff2") ? false : undefined),
    modulePreload: { polyfill: false }, // it would be an additional file for both pages
    rolldownOptions: {
      input: isPortal(mode) ? pageAt("index.html") : [pageAt("index.html"), pageAt("install.html")],
      // Open pages detect a newer build by the name of its first script, and then reload.
      output: {
        // Makes Chromium compile all functions while the page loads. Otherwise the first frames of a run would stutter.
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
    copyAssets(),
  ],
}));
