/**
 * Draws all burning rocks with two instanced draw calls per skin: one for solid rocks, and one for those that are
 * translucent because a ship is behind them. Each meteor has a rock mesh of its own, which is never rendered: it only
 * holds the rock's transform and material values for the instance.
 */
import {
  type BufferGeometry,
  Color,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  MeshDepthMaterial,
  MeshStandardMaterial,
} from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { linearColor } from "../../core/scene/linear-colour";
import type { VirizaVisual } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { opacityInFront } from "../../engine/effects/ship-fade";
import { convertPaint } from "../../engine/scene/canvas-textures";
import { keepAlive } from "../../engine/scene/shared-resources";
import { ROCK_SKINS, type RockSkin } from "./rock-skins.data";

/** More rocks than there ever are at once. */
const CAPACITY = 64;
/** Darkens the rocks, because the scene's lights add up to more than white. */
const DAYLIGHT = 0.42;

/** How the rock of a special kind is painted. */
export interface RockPaint {
  color: number;
  /** How far the rock is tinted toward `color`, 0 to 1. */
  mix: number;
  /** A rock colour to use instead of the tint. */
  base?: number;
  /** How strongly it glows in `color`. */
  glow: number;
}

const materials = new Map<string, MeshStandardMaterial>();

/**
 * The material of a meteor's own rock mesh. It is invisible and only holds the values for the instance. A hit can flash
 * it like any other material.
 */
export function rockMaterial(skin: RockSkin, paint?: RockPaint): MeshStandardMaterial {
  const key = `${skin.name} ${paint?.color}`;
  let material = materials.get(key);
  if (!material) {
    const color = new Color(DAYLIGHT, DAYLIGHT, DAYLIGHT);
    if (paint?.base !== undefined) color.copy(linearColor(paint.base)).multiplyScalar(2);
    else if (paint) color.lerp(linearColor(paint.color), paint.mix);
    material = keepAlive(
      new MeshStandardMaterial({
        color,
        emissive: linearColor(paint?.color ?? skin.glow),
        emissiveIntensity: paint?.glow ?? 0,
        visible: false,
      }),
    );
    material.userData.embers = skin.hasEmbers && !paint ? 1 : 0;
    material.userData.pulses = !skin.hasEmbers && !paint;
    materials.set(key, material);
  }
  return material;
}

/**
 * Adds a glow and an opacity per instance to the shader. The side that faces down glows most, no matter how the rock
 * rotates.
 */
function addInstanceGlow(material: MeshStandardMaterial): void {
  material.onBeforeCompile = (shader) => {
    shader.vertexShader = shader.vertexShader
      .replace(
        "#include <common>",
        "#include <common>\nattribute vec4 heat;\nattribute float opacity;\nvarying vec4 vHeat;",
      )
      .replace("#include <color_vertex>", "$&\nvColor.a = opacity;")
      .replace("#include <begin_vertex>", "#include <begin_vertex>\nvHeat = heat;");
    shader.fragmentShader = shader.fragmentShader
      .replace("#include <common>", "#include <common>\nvarying vec4 vHeat;")
      // Roughness and metalness are in the same texture.
      .replace("#include <metalnessmap_fragment>", "float metalnessFactor = metalness * texelRoughness.b;")
      .replace(
        "#include <emissivemap_fragment>",
        `#include <emissivemap_fragment>
        totalEmissiveRadiance *= vHeat.a;
        // The view matrix's second column is the direction up.
        float front = smoothstep(0.1, 1.0, -dot(normal, viewMatrix[1].xyz));
        float grain = dot(diffuseColor.rgb, vec3(0.6));
        totalEmissiveRadiance += vHeat.rgb * (0.5 + front * (1.0 + 9.0 * grain));`,
      );
    convertPaint(shader);
  };
  material.customProgramCacheKey = () => "burning rocks";
}

/** For the shadows. With the material of all other shadows, the renderer would look for its shader again in each frame. */
const shadowMaterial = keepAlive(new MeshDepthMaterial());

class RockDraw {
  readonly mesh: InstancedMesh;
  private readonly heat = new InstancedBufferAttribute(new Float32Array(CAPACITY * 4), 4);
  private readonly opacity = new InstancedBufferAttribute(new Float32Array(CAPACITY), 1);

  constructor(body: BufferGeometry, material: MeshStandardMaterial) {
    addInstanceGlow(material);
    const geometry = keepAlive(body.clone());
    geometry.setAttribute("heat", this.heat.setUsage(DynamicDrawUsage));
    geometry.setAttribute("opacity", this.opacity.setUsage(DynamicDrawUsage));
    this.mesh = new InstancedMesh(geometry, material, CAPACITY);
    this.mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    this.mesh.instanceColor = new InstancedBufferAttribute(new Float32Array(CAPACITY * 3), 3);
    this.mesh.instanceColor.setUsage(DynamicDrawUsage);
    this.mesh.name = "burning rocks";
    this.mesh.castShadow = this.mesh.receiveShadow = true;
    this.mesh.customDepthMaterial = shadowMaterial;
    this.mesh.frustumCulled = false;
    this.mesh.count = 0;
  }

  write(place: Matrix4, { color, emissive, emissiveIntensity, userData }: MeshStandardMaterial, opacity = 1): void {
    const { mesh, heat } = this;
    if (mesh.count === CAPACITY) return;
    const at = mesh.count++;
    place.toArray(mesh.instanceMatrix.array, at * 16);
    color.toArray((mesh.instanceColor as InstancedBufferAttribute).array, at * 3);
    this.opacity.setX(at, opacity);
    heat.setXYZW(
      at,
      emissive.r * emissiveIntensity,
      emissive.g * emissiveIntensity,
      emissive.b * emissiveIntensity,
      userData.embers ?? 0,
    );
  }

  show(): void {
    const { mesh, heat } = this;
    if (mesh.count === 0) this.write(NOTHING, mesh.material as MeshStandardMaterial); // see instance-batch.ts
    mesh.instanceMatrix.needsUpdate = heat.needsUpdate = this.opacity.needsUpdate = true;
    (mesh.instanceColor as InstancedBufferAttribute).needsUpdate = true;
  }
}

const NOTHING = new Matrix4().makeScale(0, 0, 0);

/** By the name of the skin. */
const draws = new Map<string, Record<"solid" | "glass", RockDraw>>();

/** Adds the instanced rocks to the scene. From now on meteors have HD skins. */
export function createRockBatch(body: BufferGeometry, materialOf: (skin: RockSkin) => MeshStandardMaterial): void {
  for (const skin of ROCK_SKINS) {
    const material = materialOf(skin);
    const translucent = keepAlive(material.clone());
    translucent.transparent = true;
    const solid = new RockDraw(body, material);
    const glass = new RockDraw(body, translucent);
    glass.mesh.name = "translucent rocks";
    glass.mesh.renderOrder = DRAW_ORDER.glass;
    draws.set(skin.name, { solid, glass });
    stage.scene.add(solid.mesh, glass.mesh);
  }
}

export const areHdRocksReady = () => draws.size > 0;

const place = new Matrix4();

/** Updates the instances of all rocks for the next frame. `now` is in ms. */
export function drawRocks(now: number): void {
  if (draws.size === 0) return;
  for (const material of materials.values()) {
    if (material.userData.pulses) material.emissiveIntensity = 0.16 + 0.1 * Math.sin(0.03 * now);
  }
  for (const { solid, glass } of draws.values()) solid.mesh.count = glass.mesh.count = 0;
  for (const { mesh, radius } of run.obstacles) {
    const visual = mesh.userData.virizaVisual as VirizaVisual;
    const { rock, skin } = visual;
    if (!skin) continue;
    mesh.updateMatrix();
    rock.updateMatrix();
    place.multiplyMatrices(mesh.matrix, rock.matrix);
    visual.opacity = opacityInFront(mesh.position, radius);
    const draw = draws.get(skin.name)?.[visual.opacity < 1 ? "glass" : "solid"];
    draw?.write(place, rock.material as MeshStandardMaterial, visual.opacity);
  }
  for (const { solid, glass } of draws.values()) {
    solid.show();
    glass.show();
  }
}
