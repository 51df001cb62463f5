/** Loads the game's own files. */

import { exposeToConsole } from "../../core/console-names";

/** Loads a binary file. */
export function fetchAsset(path: string, responseType: "arraybuffer"): Promise<ArrayBuffer> {
  return load(path, responseType) as Promise<ArrayBuffer>;
}

/** Loads a text file. */
export function loadTextAsset(path: string): Promise<string> {
  return load(path, "text") as Promise<string>;
}

async function load(path: string, type: "arraybuffer" | "text"): Promise<ArrayBuffer | string> {
  let response: Response;
  try {
    response = await fetch(path);
    if (response.ok) return await (type === "text" ? response.text() : response.arrayBuffer());
  } catch {
    return loadWithXhr(path, type);
  }
  throw new Error(`Unable to load ${path}`);
}

/** On a page opened from a `file:` address fetch() always fails, but XMLHttpRequest may work. */
function loadWithXhr(path: string, type: "arraybuffer" | "text"): Promise<ArrayBuffer | string> {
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
