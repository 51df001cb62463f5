/** Reads the game's own files: bytes and texts. */

import { exposeToConsole } from "../../core/console-names";

/** A file of the game as bytes. */
export function fetchAsset(path: string, responseType: "arraybuffer"): Promise<ArrayBuffer> {
  return read(path, responseType) as Promise<ArrayBuffer>;
}
/** A file of the game as text. */
export function loadTextAsset(path: string): Promise<string> {
  return read(path, "text") as Promise<string>;
}

async function read(path: string, type: "arraybuffer" | "text"): Promise<ArrayBuffer | string> {
  let response: Response;
  try {
    response = await fetch(path);
    if (response.ok) return await (type === "text" ? response.text() : response.arrayBuffer());
  } catch {
    return readLocally(path, type);
  }
  throw new Error(`Unable to load ${path}`);
}

/** A page that was opened from a local file may not fetch; this older way it may read. */
function readLocally(path: string, type: "arraybuffer" | "text"): Promise<ArrayBuffer | string> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open("GET", path);
    request.responseType = type;
    request.onload = () =>
      request.status < 400 ? resolve(request.response) : reject(new Error(`Unable to load ${path}`));
    request.onerror = () => reject(new Error(`Unable to load ${path}`));
    request.send();
  });
}

exposeToConsole({ fetchAsset, loadTextAsset });
