/**
 * Serves a portal's build on this machine, with a service of its own and a stand-in for the portal's kit, to play it or to
 * test it. The build itself stays as it is uploaded.
 */
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { type ServerOptions, startServer } from "../service/server.ts";

const fileOf = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url));

/** The stand-in's players have their names as tokens. */
const askY8 = async (token: string) =>
  token.startsWith("stand-in ") ? { id: token, name: token.slice("stand-in ".length) } : undefined;

export async function servePortal(portal: string, options: ServerOptions) {
  const page = mkdtempSync(join(tmpdir(), `kalvion-${portal}-`));
  process.once("exit", () => rmSync(page, { recursive: true, force: true }));
  cpSync(fileOf(`dist-${portal}`), page, { recursive: true });
  cpSync(fileOf(`test/portal-kits/${portal}.js`), join(page, "kit.js"));
  const html = readFileSync(join(page, "index.html"), "utf8")
    .replace(/(id="portalKit" src=)"[^"]*"/, '$1"./kit.js"')
    .replace(/(id="virizaOnlineServer" type="hidden" value=)"[^"]*"/, '$1""');
  writeFileSync(join(page, "index.html"), html);
  return startServer({ ...options, page, askY8 });
}

const portal = process.argv[3];
if (process.argv[2] === "start" && portal) {
  const { address } = await servePortal(portal, {
    port: Number(process.env.PORT || 8787),
    host: process.env.HOST,
    dataDir: process.env.KALVION_DATA || ".data",
  });
  console.log(`Kalvion for ${portal} is ready: ${address}`);
}
