/** Serves a copy of a portal's build locally, with a mock of the portal's SDK. */
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { startServer } from "../service/server.ts";

/**
 * The name comes from the second argument after the script's path. It selects both `dist-<portal>`
 * and the mock kit, and copying throws if either is absent.
 */
const portal = process.argv[3] as string;
const fileOf = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url));

const page = mkdtempSync(join(tmpdir(), `kalvion-${portal}-`));
process.once("exit", () => rmSync(page, { recursive: true, force: true }));
// A signal's default action ends the process without an `exit` event, so the temporary folder
// would stay behind.
for (const signal of ["SIGINT", "SIGTERM"]) process.once(signal, () => process.exit());
cpSync(fileOf(`dist-${portal}`), page, { recursive: true });
cpSync(fileOf(`test/portal-kits/${portal}.js`), join(page, "kit.js"));
/**
 * Both patterns need the attributes in exactly this order, as `portalPage` writes them. Without a
 * match, the text stays unchanged and no error appears.
 */
const html = readFileSync(join(page, "index.html"), "utf8")
  .replace(/(id="portalKit" src=)"[^"]*"/, '$1"./kit.js"')
  .replace(/(id="virizaOnlineServer" type="hidden" value=)"[^"]*"/, '$1""');
writeFileSync(join(page, "index.html"), html);

const { address } = await startServer({
  port: Number(process.env.PORT || 8787),
  host: process.env.HOST,
  dataDir: process.env.KALVION_DATA || ".data",
  page,
  // The mock's access tokens contain the player's name.
  askY8: async (token) => {
    const name = token.replace(/^stand-in /, "");
    return name === token ? undefined : { id: name, name };
  },
});
console.log(`Kalvion for ${portal} is ready: ${address}`);
