/**
 * Draws all burning rocks, one call for each skin. A meteor's own rock tells place, turn and paint, but the camera
 * does not see it; here it becomes one of many.
 */
import {
  type BufferGeometry,
  Color,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  Matrix4,
  MeshStandardMaterial,
} from "three";
import { lightOf } from "../../core/scene/light-colour";
import type { VirizaVisual } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { keepAlive } from "../../engine/scene/shared-marks";
import { ROCK_SKINS, type RockSkin } from "./rock-skins.data";

/** More rocks than a sky ever holds. */
const CAPACITY = 64;
/** The deck's lights together are brighter than white. */
const DAYLIGHT = 0.42;

/** How the rock of a special kind is painted: towards its colour by a share, or in a colour of its own, and how it glows. */
export interface RockPaint {
  color: number;
  mix: number;
  base?: number;
  glow: number;
}

const paints = new Map<string, MeshStandardMaterial>();

/** What a rock wears: never drawn itself, so that a hit's flash can dress it like any other part. */
export function rockWear(skin: RockSkin, paint?: RockPaint): MeshStandardMaterial {
  const key = `${skin.name} ${paint?.color}`;
  let wear = paints.get(key);
  if (!wear) {
    const color = new Color(DAYLIGHT, DAYLIGHT, DAYLIGHT);
    if (paint?.base !== undefined) color.copy(lightOf(paint.base)).multiplyScalar(2);
    else if (paint) color.lerp(lightOf(paint.color), paint.mix);
    wear = keepAlive(
      new MeshStandardMaterial({
        color,
        emissive: lightOf(paint?.color ?? skin.glow),
        emissiveIntensity: paint?.glow ?? 0,
        visible: false,
      }),
    );
    wear.userData.embers = skin.hasEmbers && !paint ? 1 : 0;
    wear.userData.pulses = !skin.hasEmbers && !paint;
    paints.set(key, wear);
  }
  return wear;
}

/** Gives each instance a light of its own. What falls first into the air is the hottest, however the rock tumbles. */
function lightEachRock(material: MeshStandardMaterial): void {
  material.onBeforeCompile = (shader) => {
    shader.vertexShader = shader.vertexShader
      .replace(
        "#include <common>",
        "#include <common>\nattribute vec4 heat;\nvarying vec4 vHeat;\nvarying float vBelow;",
      )
      .replace(
        "#include <begin_vertex>",
        "#include <begin_vertex>\nvHeat = heat;\nvBelow = -normalize(mat3(instanceMatrix) * normal).y;",
      );
    shader.fragmentShader = shader.fragmentShader
      .replace("#include <common>", "#include <common>\nvarying vec4 vHeat;\nvarying float vBelow;")
      .replace(
        "#include <emissivemap_fragment>",
        `#include <emissivemap_fragment>
        totalEmissiveRadiance *= vHeat.a;
        float front = smoothstep(0.1, 1.0, vBelow);
        float grain = dot(diffuseColor.rgb, vec3(0.6));
        totalEmissiveRadiance += vHeat.rgb * (0.5 + front * (1.0 + 9.0 * grain));`,
      );
  };
  material.customProgramCacheKey = () => "burning rocks";
}

class RockDraw {
  readonly mesh: InstancedMesh;
  private readonly heat = new InstancedBufferAttribute(new Float32Array(CAPACITY * 4), 4);
  /** Drawn once while still empty, the skin has its shaders ready before the first rock. Other shadows want that again. */
  isWarm = false;

  constructor(body: BufferGeometry, material: MeshStandardMaterial) {
    lightEachRock(material);
    const geometry = keepAlive(body.clone());
    geometry.setAttribute("heat", this.heat.setUsage(DynamicDrawUsage));
    this.mesh = new InstancedMesh(geometry, material, CAPACITY);
    this.mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    this.mesh.instanceColor = new InstancedBufferAttribute(new Float32Array(CAPACITY * 3), 3);
    this.mesh.instanceColor.setUsage(DynamicDrawUsage);
    this.mesh.name = "burning rocks";
    this.mesh.castShadow = this.mesh.receiveShadow = true;
    this.mesh.frustumCulled = false;
    this.mesh.count = 0;
    this.mesh.onAfterRender = () => {
      this.isWarm = true;
    };
  }

  write(place: Matrix4, { color, emissive, emissiveIntensity, userData }: MeshStandardMaterial): void {
    const { mesh, heat } = this;
    if (mesh.count === CAPACITY) return;
    const at = mesh.count++;
    place.toArray(mesh.instanceMatrix.array, at * 16);
    color.toArray((mesh.instanceColor as InstancedBufferAttribute).array, at * 3);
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
    mesh.visible = mesh.count > 0 || !this.isWarm;
    if (mesh.count === 0) return;
    mesh.instanceMatrix.needsUpdate = heat.needsUpdate = true;
    (mesh.instanceColor as InstancedBufferAttribute).needsUpdate = true;
  }
}

const draws = new Map<string, RockDraw>();

export function warmRocks(): void {
  for (const draw of draws.values()) draw.isWarm = false;
}

/** From now on rocks burn. */
export function openRockBatch(body: BufferGeometry, materialOf: (skin: RockSkin) => MeshStandardMaterial): void {
  for (const skin of ROCK_SKINS) {
    const draw = new RockDraw(body, materialOf(skin));
    draws.set(skin.name, draw);
    stage.scene.add(draw.mesh);
  }
}

export const hasRockBatch = () => draws.size > 0;

const place = new Matrix4();

/** Writes all rocks where they are drawn in this picture; the hot skins pulse together. `now` in ms. */
export function drawRocks(now: number): void {
  if (draws.size === 0) return;
  for (const wear of paints.values()) {
    if (wear.userData.pulses) wear.emissiveIntensity = 0.16 + 0.1 * Math.sin(0.03 * now);
  }
  for (const draw of draws.values()) draw.mesh.count = 0;
  for (const { mesh } of run.obstacles) {
    const { rock, skin } = mesh.userData.virizaVisual as VirizaVisual;
    if (!skin) continue;
    mesh.updateMatrix();
    rock.updateMatrix();
    draws
      .get(skin.name)
      ?.write(place.multiplyMatrices(mesh.matrix, rock.matrix), rock.material as MeshStandardMaterial);
  }
  for (const draw of draws.values()) draw.show();
}
