import { defineConfig } from "vite";
import { besideTheBundle, onlineService } from "./tools/vite-plugins.ts";

export default defineConfig({
  root: "app",
  base: "./",
  appType: "mpa", // a missing file is missing, and not the start page
  publicDir: false,
  build: { outDir: "../dist", emptyOutDir: true, assetsDir: "code" },
  server: { port: Number(process.env.PORT || 8787), strictPort: true, host: process.env.HOST || "127.0.0.1" },
  plugins: [onlineService(process.env.KALVION_DATA || ".data"), besideTheBundle()],
});
