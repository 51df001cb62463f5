/**
 * Makes the built page an installable web app: adds the manifest, the service worker that opens it offline, and a build
 * name by which open pages detect a newer build. Every build also contains the release version.
 */
import { readdirSync, readFileSync } from "node:fs";
import type { HtmlTagDescriptor, Plugin } from "vite";
import { isPortal } from "./portal-page.ts";

const textOf = (path: string) => readFileSync(new URL(`../../${path}`, import.meta.url), "utf8");
const { version } = JSON.parse(textOf("package.json"));

const MANIFEST = "manifest.webmanifest";
const HEAD: HtmlTagDescriptor[] = [
  { tag: "meta", attrs: { name: "mobile-web-app-capable", content: "yes" } },
  { tag: "meta", attrs: { name: "apple-mobile-web-app-capable", content: "yes" } },
  { tag: "link", attrs: { rel: "manifest", href: `./${MANIFEST}` } },
  { tag: "link", attrs: { rel: "apple-touch-icon", href: "./assets/icons/icon-192.png" } },
];

const CODE = /^(?!.*install).*(\.js|\.css|\.svg|-latin-\d.*\.woff2)$/;
/**
 * The assets of the first minute. The page has already loaded most of them when the service worker is installed. All
 * other assets are cached when a page first loads them.
 */
const ASSETS =
  /^(icons|meteors-hd|online-sfx|sfx|sounds|spacekit|tripo-platform|ships-hd\/(panel|preview-interceptor))\b.*\.\w+$/;

function filesToCache(bundled: string[]): string[] {
  const assets = readdirSync(new URL("../../app/assets", import.meta.url), { recursive: true, encoding: "utf8" })
    .map((name) => name.replaceAll("\\", "/"))
    .filter((name) => ASSETS.test(name));
  return ["./", MANIFEST, ...bundled.filter((name) => CODE.test(name)), ...assets.map((name) => `assets/${name}`)];
}

export function releaseVersion(): Plugin {
  return {
    name: "kalvion:release-version",
    apply: "build",
    transformIndexHtml: () => [{ tag: "meta", attrs: { name: "viriza-version", content: version }, injectTo: "head" }],
  };
}

export function webApp(): Plugin {
  return {
    name: "kalvion:web-app",
    apply: (_, { command, mode }) => command === "build" && !isPortal(mode),
    /**
     * The name of the first script identifies the build, so its hash also has to change if only the HTML has changed.
     */
    augmentChunkHash: ({ isEntry }) => (isEntry ? version + textOf("app/index.html") : undefined),
    transformIndexHtml: () => HEAD.map((tag) => ({ ...tag, injectTo: "head" })),
    generateBundle: {
      order: "post",
      handler(_options, bundle) {
        const files = JSON.stringify(filesToCache(Object.keys(bundle)));
        const release = `const RELEASE = "drovanne-v245-live-${version}", FILES = ${files};\n`;
        const emit = (fileName: string, source: string) => this.emitFile({ type: "asset", fileName, source });
        emit("service-worker.js", release + textOf("app/service-worker.js"));
        emit(MANIFEST, textOf(`app/${MANIFEST}`));
      },
    },
  };
}
