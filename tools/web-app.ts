/** What a build adds for its life in a browser: the release's version and its own name, by which open pages tell a newer one. */
import { readFileSync } from "node:fs";
import type { Plugin } from "vite";

const textOf = (path: string) => readFileSync(new URL(`../${path}`, import.meta.url), "utf8");
const { version } = JSON.parse(textOf("package.json"));

export function webApp(): Plugin {
  return {
    name: "kalvion:web-app",
    apply: "build",
    /** The first script names the build, so it gets another name with a change of the page alone, too. */
    augmentChunkHash: ({ isEntry }) => (isEntry ? version + textOf("app/index.html") : undefined),
    transformIndexHtml: () => [{ tag: "meta", attrs: { name: "viriza-version", content: version }, injectTo: "head" }],
  };
}
