/** Loads the body and the skins of the burning rocks. Until they are there, and without them, plain rocks fall. */
import {
  ClampToEdgeWrapping,
  Color,
  MeshStandardMaterial,
  RepeatWrapping,
  SRGBColorSpace,
  type Texture,
  TextureLoader,
  Vector2,
} from "three";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { loadTextAsset } from "../../engine/scene/asset-files";
import { loadRockModels } from "../../engine/scene/models";
import { readQuantizedMesh } from "../../engine/scene/quantized-mesh";
import { keepAlive } from "../../engine/scene/shared-marks";
import { liveBurning } from "./burning-particles";
import { dressMeteor, paintMeteor } from "./meteor-look";
import { hasRockBatch, openRockBatch } from "./rock-batch";
import type { RockSkin } from "./rock-skins.data";

/**
 * Once the game is ready, fetches the geometry as text, decodes it and opens the rock batch, with
 * loadSkin as the source of its materials. If a step throws, the plain rock models are loaded
 * instead. Both paths end by updating the meteors in run.obstacles, and the published service
 * reports the state from the batch and the texture list.
 */
const FOLDER = "assets/meteors-hd/";

const pictures = new TextureLoader();
const textures: Texture[] = [];

function loadPicture(file: string, isColour: boolean): Texture {
  const texture = keepAlive(pictures.load(`${FOLDER}${file}.webp`));
  texture.flipY = false;
  texture.wrapS = RepeatWrapping;
  texture.wrapT = ClampToEdgeWrapping;
  // At most 4, and a preset of 0 counts as 1: 16 becomes 4, while 2 stays 2.
  texture.anisotropy = Math.min(4, ops.getQualityPreset().anisotropy || 1);
  if (isColour) texture.colorSpace = SRGBColorSpace;
  textures.push(texture);
  return texture;
}

function loadSkin({ name, hasEmbers }: RockSkin): MeshStandardMaterial {
  // One picture serves three maps, since three.js reads occlusion from red, roughness from green
  // and metalness from blue.
  const surface = loadPicture(`${name}-orm`, false);
  return keepAlive(
    new MeshStandardMaterial({
      map: loadPicture(`${name}-color`, true),
      normalMap: loadPicture(`${name}-normal`, false),
      normalScale: new Vector2(1, -1),
      roughnessMap: surface,
      metalnessMap: surface,
      aoMap: surface,
      roughness: 1,
      metalness: 0.45,
      emissive: new Color(hasEmbers ? 0xffffff : 0),
      emissiveMap: hasEmbers ? loadPicture(`${name}-emissive`, true) : null,
    }),
  );
}

on("ready", () => {
  void load();
});

async function load(): Promise<void> {
  try {
    const body = readQuantizedMesh(JSON.parse(await loadTextAsset(`${FOLDER}viriza-geometry.json`)));
    // Pictures load in the background, so one that fails doesn't throw here and doesn't bring back
    // the plain rocks.
    openRockBatch(body, loadSkin);
  } catch (error) {
    console.warn("HD meteors could not load, keeping classic meteors:", error);
    await loadRockModels();
  }
  // What falls already changes its look on the way.
  for (const meteor of run.obstacles) {
    dressMeteor(meteor.mesh);
    if (meteor.specialVirizaProfile) paintMeteor(meteor, meteor.specialVirizaProfile.color);
  }
}

declare module "../../core/services" {
  interface Services {
    /** How far the burning rocks are. */
    virizaHdVirizasV48(): {
      version: string;
      /** Meteors burn from now on; their pictures may still be on their way. */
      ready: boolean;
      live: number;
      particles: number;
      /**
       * Counts textures whose image has arrived. Each call of loadSkin adds three to the list, or
       * four for a skin with embers.
       */
      texturesLoaded: number;
    };
  }
}

publish("virizaHdVirizasV48", () => ({
  version: "v48-hd-meteors",
  ready: hasRockBatch(),
  live: hasRockBatch() ? run.obstacles.length : 0,
  particles: liveBurning(),
  texturesLoaded: textures.filter(({ image }) => image).length,
}));
