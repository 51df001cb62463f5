/** Loads the game's own files. */

import { exposeToConsole } from "../../core/console-names";

/** Phones that change networks drop a connection, so a failed request is repeated once. */
async function load<T>(path: string, read: (response: Response) => Promise<T>): Promise<T> {
  const request = async () => {
    const response = await fetch(path);
    if (!response.ok) throw new Error(`Unable to load ${path}`);
    return read(response);
  };
  return request().catch(request);
}

export function fetchAsset(path: string): Promise<ArrayBuffer> {
  return load(path, (response) => response.arrayBuffer());
}

export function loadTextAsset(path: string): Promise<string> {
  return load(path, (response) => response.text());
}

exposeToConsole({ fetchAsset, loadTextAsset });
