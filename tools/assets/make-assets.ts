/** Generates the files in `app/assets/` by running the scripts in `makers/`. They always produce the same files. */
import { mkdir, readdir, readFile, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

/** Writes a file. The path is relative to `app/assets/`. */
export type WriteAsset = (path: string, content: string | Uint8Array) => Promise<void>;
export type Maker = (writeAsset: WriteAsset) => Promise<void>;

const ASSETS = fileURLToPath(new URL("../../app/assets", import.meta.url));
const MAKERS = new URL("./makers/", import.meta.url);

const writeAsset: WriteAsset = async (path, content) => {
  const file = join(ASSETS, path);
  const bytes = Buffer.from(content);
  const same = await readFile(file).then(
    (old) => old.equals(bytes),
    () => false,
  );
  if (!same) {
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, bytes);
  }
  console.log(`${same ? "same   " : "written"} ${path} (${bytes.length} bytes)`);
};

/** `npm run assets rocks meteors` only runs makers whose names contain one of these words. */
const filters = process.argv.slice(3);

for (const name of (await readdir(MAKERS)).sort()) {
  if (!name.endsWith(".ts")) continue;
  if (filters.length > 0 && !filters.some((word) => name.includes(word))) continue;
  const { default: make } = (await import(new URL(name, MAKERS).href)) as { default: Maker };
  await make(writeAsset);
}
