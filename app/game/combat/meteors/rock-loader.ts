/** Loads the HD rock model and its skins. Until that is done, or if it fails, meteors are plain rocks. */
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
import { limitSamples } from "../../engine/scene/canvas-textures";
import { loadRockModels } from "../../engine/scene/models";
import { readQuantizedMesh } from "../../engine/scene/quantized-mesh";
import { keepAlive } from "../../engine/scene/shared-resources";
import { burningPools } from "./burning-particles";
import { applySkin, paintMeteor } from "./meteor-look";
import { areHdRocksReady, createRockBatch } from "./rock-batch";
import type { RockSkin } from "./rock-skins.data";

const FOLDER = "assets/meteors-hd/";

const textureLoader = new TextureLoader();
const textures: Texture[] = [];

/** The rocks' shader converts colours from sRGB by itself. */
function loadTexture(file: string): Texture {
  const texture = keepAlive(textureLoader.load(`${FOLDER}${file}.webp`));
  texture.flipY = false;
  texture.wrapS = RepeatWrapping;
  texture.wrapT = ClampToEdgeWrapping;
  limitSamples(texture, Math.min(4, ops.getQualityPreset().anisotropy || 1));
  textures.push(texture);
  return texture;
}

/** Marked as sRGB, unlike the others: fine bright cracks would fade if the browser averaged them as data. */
function loadEmbers(file: string): Texture {
  const texture = loadTexture(file);
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

function loadSkin({ name, hasEmbers }: RockSkin): MeshStandardMaterial {
  const surface = loadTexture(`${name}-orm`);
  return keepAlive(
    new MeshStandardMaterial({
      map: loadTexture(`${name}-color`),
      normalMap: loadTexture(`${name}-normal`),
      normalScale: new Vector2(1, -1),
      roughnessMap: surface,
      metalnessMap: surface,
      aoMap: surface,
      roughness: 1,
      metalness: 0.45,
      emissive: new Color(hasEmbers ? 0xffffff : 0),
      emissiveMap: hasEmbers ? loadEmbers(`${name}-emissive`) : null,
    }),
  );
}

on("ready", () => {
  void load();
});

async function load(): Promise<void> {
  try {
    const body = readQuantizedMesh(JSON.parse(await loadTextAsset(`${FOLDER}viriza-geometry.json`)));
    createRockBatch(body, loadSkin);
  } catch (error) {
    console.warn("HD meteors could not load, keeping classic meteors:", error);
    await loadRockModels();
  }
  // Updates meteors that are already falling.
  for (const meteor of run.obstacles) {
    applySkin(meteor.mesh);
    if (meteor.specialVirizaProfile) paintMeteor(meteor, meteor.specialVirizaProfile.color);
  }
}

declare module "../../core/services" {
  interface Services {
    /** The loading state of the HD meteors. */
    virizaHdVirizasV48(): {
      version: string;
      /** HD meteors are in use. Their textures may still be loading. */
      ready: boolean;
      live: number;
      particles: number;
      texturesLoaded: number;
    };
  }
}

publish("virizaHdVirizasV48", () => ({
  version: "v48-hd-meteors",
  ready: areHdRocksReady(),
  live: areHdRocksReady() ? run.obstacles.length : 0,
  particles: burningPools.reduce((sum, pool) => sum + pool.countLive(), 0),
  texturesLoaded: textures.filter(({ image }) => image).length,
}));
