/**
 * Builds enemy ships: near-black plating with trim that glows in one colour, and red flames. Each ship is one mesh for
 * the hull and one for the flames, and all ships of a colour share their two materials, so a wave of raiders needs few
 * draw calls.
 */
import {
  type BufferGeometry,
  Color,
  Group,
  type Material,
  Mesh,
  type MeshBasicMaterial,
  MeshStandardMaterial,
  PlaneGeometry,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { getOrCreate } from "../../core/values/maps";
import { constantAttribute } from "../../engine/scene/model-geometry";
import { keepAlive } from "../../engine/scene/shared-resources";
import { simplify } from "../../engine/scene/simplify";
import { dangerGlow } from "../threats/danger-colour";
import { flameGeometry, flameMaterial } from "./flame-materials";
import { paint, panel } from "./materials";
import { type LiveryPart, type ShipTemplate, tryShipTemplate } from "./ship-template";

/** Base colour, share of the accent colour, glow of the accent colour, roughness, metalness. */
const LIVERY: Readonly<Record<LiveryPart, readonly [number, number, number, number, number]>> = {
  hull: [0x0c0e12, 0, 0, 0.42, 0.5],
  wings: [0x0a0c10, 0.14, 0, 0.46, 0.42],
  dark: [0x030406, 0, 0, 0.6, 0.35],
  orange: [0x000000, 1, 0.35, 0.5, 0.3],
  glass: [0x120a0a, 0, 0.7, 0.1, 0.4],
  cyan: [0x000000, 1, 1.4, 0.4, 0.1],
};

/** The colour of all enemies' rim light, in sRGB. It tells them from friends, whose accent colour may be the same. */
const edge = { value: new Color() };

/** A material that reads the livery from vertex attributes. Its emissive colour stays free for hit flashes. */
function liveryMaterial(accent: number): MeshStandardMaterial {
  const material = new MeshStandardMaterial({ map: panel(), vertexColors: true });
  const accentUniform = { value: paint(accent) };
  material.onBeforeCompile = (shader) => {
    shader.uniforms.accent = accentUniform;
    shader.uniforms.edge = edge;
    shader.vertexShader = shader.vertexShader
      .replace("#include <common>", "#include <common>\nattribute vec4 livery;\nvarying vec4 vLivery;")
      .replace("#include <begin_vertex>", "#include <begin_vertex>\nvLivery = livery;");
    shader.fragmentShader = shader.fragmentShader
      .replace(
        "#include <common>",
        "#include <common>\nuniform vec3 accent;\nuniform vec3 edge;\nvarying vec4 vLivery;",
      )
      .replace("#include <color_fragment>", "diffuseColor.rgb *= mix(vColor.rgb, accent, vLivery.x);")
      .replace("#include <emissivemap_fragment>", "totalEmissiveRadiance += accent * vLivery.y;")
      .replace("#include <roughnessmap_fragment>", "float roughnessFactor = vLivery.z;")
      .replace("#include <metalnessmap_fragment>", "float metalnessFactor = vLivery.w;")
      // Dark ships would disappear against the dark deck, so they are brightened and get a rim light. Its colour also
      // tints the plating, which would look as white as friendly ships under the light above a boss.
      .replace(
        "#include <dithering_fragment>",
        `float away = 1.0 - min(1.0, abs(dot(normalize(normal), normalize(vViewPosition))));
        vec3 tint = mix(edge, vec3(1.0), 0.45 + 0.55 * vLivery.x);
        gl_FragColor.rgb = mix(1.6 * tint * gl_FragColor.rgb, edge, min(1.0, 0.14 + 1.2 * pow(away, 2.2)));
        #include <dithering_fragment>`,
      );
  };
  return material;
}

/** Detail of the hulls, for `simplify()`. Enemies never appear as large as the player's ship in the hangar. */
const BOSS_DETAIL = 96;
const RAIDER_DETAIL = 48;
const MAX_RAIDER_SIZE = 1.5;

const hulls = new Map<string, readonly [hull: BufferGeometry, flames: BufferGeometry]>();
const materials = new Map<number, readonly [plating: Material, fire: MeshBasicMaterial]>();

/** Creates an enemy ship that is `targetSize` long on its longer side; null if its model isn't available. */
export function createHostileShip(heroId: string, targetSize: number, accent = 0xff4d2e): Group | null {
  const template = tryShipTemplate(heroId);
  if (!template) return null;
  edge.value.set(dangerGlow()).convertLinearToSRGB();
  const [hull, flames] = shapesOf(template, targetSize > MAX_RAIDER_SIZE ? BOSS_DETAIL : RAIDER_DETAIL);
  const [plating, fire] = materialsOf(accent);
  const ship = new Group();
  ship.name = "hdHostileShip";
  ship.userData.hdHostile = true;
  const body = new Mesh(hull, plating);
  body.name = "hdHullBody";
  body.castShadow = true;
  fire.color.set(dangerGlow());
  const tail = new Mesh(flames, fire);
  tail.name = "hdEngineGlow";
  ship.add(body, tail);
  ship.scale.setScalar(targetSize / Math.max(template.size[0], template.size[2]));
  return ship;
}

function materialsOf(accent: number) {
  return getOrCreate(
    materials,
    accent,
    () => [keepAlive(liveryMaterial(accent)), keepAlive(flameMaterial(accent, 0.85, true))] as const,
  );
}

function shapesOf(template: ShipTemplate, detail: number) {
  return getOrCreate(
    hulls,
    `${template.heroId} ${detail}`,
    () => [keepAlive(simplify(liveryGeometry(template), detail)), keepAlive(staticFlames(template))] as const,
  );
}

function liveryGeometry(template: ShipTemplate): BufferGeometry {
  const pieces = [...template.parts.values()].map((part) => {
    const [color, ...surface] = LIVERY[part.hostileName];
    const piece = part.geometry.clone();
    const count = piece.getAttribute("position").count;
    piece.setAttribute("color", constantAttribute(new Color(color).toArray(), count));
    piece.setAttribute("livery", constantAttribute(surface, count));
    return piece;
  });
  return mergeGeometries(pieces);
}

/** Flames and glows of all nozzles. Their texture has the flame in its left half and the glow in its right. */
function staticFlames(template: ShipTemplate): BufferGeometry {
  const pieces = template.engines.flatMap(({ position: { x, y, z }, radius }) => {
    const flame = flameGeometry().clone();
    useTextureHalf(flame, 0);
    flame.scale(1.5 * radius, 5 * radius, 1.5 * radius).rotateX(-Math.PI / 2);
    const flatGlow = new PlaneGeometry(6 * radius, 6 * radius).rotateX(-Math.PI / 2);
    const uprightGlow = new PlaneGeometry(6 * radius, 6 * radius);
    for (const glow of [flatGlow, uprightGlow]) {
      glow.deleteAttribute("normal");
      useTextureHalf(glow, 0.5);
      glow.translate(0, 0, -0.6 * radius);
    }
    return [flame, flatGlow, uprightGlow].map((piece) => piece.translate(x, y, z));
  });
  return mergeGeometries(pieces);
}

function useTextureHalf(geometry: BufferGeometry, from: number): void {
  const uv = geometry.getAttribute("uv");
  for (let i = 0; i < uv.count; i++) uv.setX(i, from + uv.getX(i) / 2);
}
