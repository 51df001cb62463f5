/**
 * Loads the model files after the first frame. If a file is missing or broken, the game logs one warning and uses a
 * simple shape instead. Loaded models are never disposed.
 */
import { type BufferGeometry, MeshStandardMaterial } from "three";
import { page, setHudText } from "../../core/browser/page-elements";
import { exposeToConsole } from "../../core/console-names";
import { stage } from "../../core/state/stage";
import { loadTextAsset } from "./asset-files";
import { platformSurface } from "./platform-materials.data";
import { parseDaeGeometry } from "./read-collada";
import { parseCarrierPlatformObj, parseRockObj } from "./read-obj";
import { keepAlive, keepTreeAlive } from "./shared-resources";

const ROCKS = "assets/rocks/rocks.obj";
const PLATFORM = "assets/tripo-platform/drovanne-platform.obj";
const KIT = "assets/spacekit/Models/DAE format/";
const SPACE_KIT_MODEL_PATHS: Readonly<Record<string, string>> = {
  machineGenerator: "machine_generator.dae",
  machineWireless: "machine_wireless.dae",
};

/** Loads the meteors' rock models when they are first needed. Never rejects. */
export async function loadRockModels(): Promise<void> {
  try {
    stage.rockGeometries = parseRockObj(await loadTextAsset(ROCKS)).map(keepAlive);
    setHudText(page.statusDisplay, `Loaded ${stage.rockGeometries.length} asteroid models.`);
  } catch (error) {
    stage.rockGeometries = [];
    setHudText(page.statusDisplay, "Asteroid model pack could not load.");
    console.warn("Asteroid model pack could not load.", error);
  }
}

/** Loads the space kit models. Never rejects. */
export async function loadSpaceKitModels(): Promise<void> {
  await Promise.all(Object.entries(SPACE_KIT_MODEL_PATHS).map(([key, file]) => loadKitModel(key, KIT + file)));
}

async function loadKitModel(key: string, path: string): Promise<void> {
  let model: BufferGeometry | null = null;
  try {
    model = parseDaeGeometry(await loadTextAsset(path));
    if (!model) throw new Error("The file contains no mesh.");
    keepAlive(model);
  } catch (error) {
    console.warn(`Using a plain shape instead of ${path}:`, error);
  }
  stage.assetModelGeometries[key] = model;
}

/** Loads the platform model for the plain deck. Never rejects. */
export async function loadCarrierPlatformModel(): Promise<void> {
  // Only the plain deck has a ground mesh; the carrier model needs no platform.
  if (!stage.ground) return;
  try {
    const surface = (name: string) => new MeshStandardMaterial(platformSurface(name));
    const platform = parseCarrierPlatformObj(await loadTextAsset(PLATFORM), surface);
    if (!platform) throw new Error("The file contains no mesh.");
    stage.carrierPlatformModel = keepTreeAlive(platform);
  } catch (error) {
    stage.carrierPlatformModel = null;
    console.warn("Carrier platform model unavailable; using the built-in deck.", error);
  }
}

exposeToConsole({ loadRockModels, loadSpaceKitModels, loadCarrierPlatformModel });
