/** Loads the game's own files. */

import { exposeToConsole } from "../../core/console-names";

async function load(path: string): Promise<Response> {
  const response = await fetch(path);
  if (!response.ok) throw new Error(`Unable to load ${path}`);
  return response;
}

export async function fetchAsset(path: string): Promise<ArrayBuffer> {
  return (await load(path)).arrayBuffer();
}

export async function loadTextAsset(path: string): Promise<string> {
  return (await load(path)).text();
}

exposeToConsole({ fetchAsset, loadTextAsset });
