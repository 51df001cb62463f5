/**
 * Geometries, materials and the glow texture shared by shots, coins and halos. They are never disposed, so use few
 * different colours.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  CanvasTexture,
  type Material,
  MeshBasicMaterial,
  type Object3D,
  Sprite,
  SpriteMaterial,
} from "three";
import { exposeToConsole } from "../../core/console-names";
import { stage } from "../../core/state/stage";

const GLOW_TEXTURE_KEY = "__softGlow";

const shapes = new Map<string, BufferGeometry>();
const basicMaterials = new Map<string, MeshBasicMaterial>();
const glowMaterials = new Map<string, SpriteMaterial>();

/** Returns the cached item for a key. It is created on first use and marked as shared, so that nothing disposes it. */
function shared<T extends BufferGeometry | Material>(cache: Map<string, T>, key: string, make: () => T): T {
  let item = cache.get(key);
  if (!item) {
    item = make();
    item.userData = { __virizaShared: true };
    cache.set(key, item);
  }
  return item;
}

/** The texture of a soft round glow. */
export function getGlowTexture(): CanvasTexture {
  const cached = stage.textureCache[GLOW_TEXTURE_KEY];
  if (cached) return cached as CanvasTexture;
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = 128;
  const pen = canvas.getContext("2d") as CanvasRenderingContext2D;
  const glow = pen.createRadialGradient(64, 64, 0, 64, 64, 64);
  glow.addColorStop(0, "rgba(255,255,255,1)");
  glow.addColorStop(0.24, "rgba(255,255,255,0.72)");
  glow.addColorStop(0.58, "rgba(255,255,255,0.22)");
  glow.addColorStop(1, "rgba(255,255,255,0)");
  pen.fillStyle = glow;
  pen.fillRect(0, 0, 128, 128);
  const texture = new CanvasTexture(canvas);
  texture.userData.keepAlive = true;
  stage.textureCache[GLOW_TEXTURE_KEY] = texture;
  return texture;
}

/** A shared geometry by name, built on first use. */
export function getProjectileFxGeometry(name: string, build: () => BufferGeometry): BufferGeometry {
  return shared(shapes, name, build);
}

/** A shared unlit material; additive if `opacity` is below 1. */
export function getProjectileFxBasicMaterial(color: number, opacity = 1): MeshBasicMaterial {
  return shared(basicMaterials, `${color}:${opacity}`, () =>
    opacity < 1
      ? new MeshBasicMaterial({
          color,
          opacity,
          transparent: true,
          depthWrite: false,
          blending: AdditiveBlending,
        })
      : new MeshBasicMaterial({ color }),
  );
}

/** A shared sprite material with the glow texture. */
function getProjectileGlowMaterial(color: number, opacity = 0.9): SpriteMaterial {
  return shared(
    glowMaterials,
    `${color}:${opacity}`,
    () =>
      new SpriteMaterial({
        map: getGlowTexture(),
        color,
        opacity,
        transparent: true,
        depthWrite: false,
        blending: AdditiveBlending,
      }),
  );
}

/** Adds a halo sprite to a shot. */
export function addProjectileHalo(group: Object3D, color: number, size = 0.6, opacity = 0.85): Sprite {
  const halo = new Sprite(getProjectileGlowMaterial(color, opacity));
  halo.scale.setScalar(size);
  halo.userData.projectileHalo = true;
  group.add(halo);
  return halo;
}

exposeToConsole({
  getGlowTexture,
  getProjectileFxGeometry,
  getProjectileFxBasicMaterial,
  getProjectileGlowMaterial,
  addProjectileHalo,
});
