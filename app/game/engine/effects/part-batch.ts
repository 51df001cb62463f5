/** An instanced mesh for equal parts of many objects. Each instance has its own matrix, colour and opacity. */
import {
  type BufferGeometry,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  type Matrix4,
  type Mesh,
  type MeshBasicMaterial,
  type MeshStandardMaterial,
} from "three";
import { materialKey } from "./part-key";

export type PartMaterial = MeshBasicMaterial | MeshStandardMaterial;
export type Part = Mesh<BufferGeometry, PartMaterial>;

const START_CAPACITY = 64;

/** Whether a 32-bit float buffer already holds a value. */
const holds = (buffer: ArrayLike<number>, index: number, value: number) => buffer[index] === Math.fround(value);

/** Batches share their materials, because each change of material costs time between two draw calls. */
const materials = new Map<string, PartMaterial>();
/** Added to the render order for each material, so that the batches of a material are drawn one after another. */
const MATERIAL_STEP = 1e-3;

function sharedMaterial(part: Part): PartMaterial {
  const key = materialKey(part);
  let material = materials.get(key);
  if (material) return material;
  material = part.material.clone();
  material.color.set(0xffffff);
  material.opacity = 1;
  // Opaque objects are drawn first. A part with a render order must be sorted among the transparent effects instead.
  if (part.renderOrder > 0) material.transparent = true;
  material.userData = { keepAlive: true, order: MATERIAL_STEP * materials.size };
  material.onBeforeCompile = (shader) => {
    const source = shader.vertexShader.replace("#include <color_vertex>", "$&\nvColor.a *= instanceAlpha;");
    shader.vertexShader = `attribute float instanceAlpha;\n${source}`;
  };
  material.customProgramCacheKey = () => "virizaProjectileBatch";
  materials.set(key, material);
  return material;
}

export class PartBatch {
  readonly mesh: InstancedMesh<BufferGeometry, PartMaterial>;
  private written = 0;

  /** Takes geometry and material from the first part. */
  constructor(first: Part) {
    const geometry = first.geometry.clone();
    geometry.userData = { keepAlive: true };
    this.mesh = new InstancedMesh(geometry, sharedMaterial(first), 0);
    this.mesh.name = "virizaProjectileBatch";
    this.mesh.frustumCulled = this.mesh.matrixAutoUpdate = false;
    this.mesh.renderOrder = first.renderOrder + this.mesh.material.userData.order;
    this.resize(START_CAPACITY);
  }

  private resize(capacity: number): void {
    const { mesh } = this;
    const buffer = (old: ArrayLike<number> | undefined, size: number) => {
      const attribute = new InstancedBufferAttribute(new Float32Array(capacity * size), size);
      if (old) attribute.array.set(old);
      return attribute.setUsage(DynamicDrawUsage);
    };
    // Frees the old GPU buffers. Geometry and mesh stay usable and are uploaded again.
    mesh.dispose();
    mesh.geometry.dispose();
    mesh.instanceMatrix = buffer(mesh.instanceMatrix.array, 16);
    mesh.instanceColor = buffer(mesh.instanceColor?.array, 3);
    mesh.geometry.setAttribute("instanceAlpha", buffer(mesh.geometry.attributes.instanceAlpha?.array, 1));
  }

  /** Adds a part to the next frame. */
  write(place: Matrix4, { color: { r, g, b } }: PartMaterial, opacity: number): void {
    const { mesh } = this;
    const at = this.written++;
    if (at === mesh.instanceMatrix.count) this.resize(at * 2);
    place.toArray(mesh.instanceMatrix.array, at * 16);
    // Colour and opacity rarely change between frames, so upload those buffers only when they do.
    const colors = mesh.instanceColor as InstancedBufferAttribute;
    if (!holds(colors.array, at * 3, r) || !holds(colors.array, at * 3 + 1, g) || !holds(colors.array, at * 3 + 2, b)) {
      colors.setXYZ(at, r, g, b).needsUpdate = true;
    }
    const alphas = mesh.geometry.attributes.instanceAlpha as InstancedBufferAttribute;
    if (!holds(alphas.array, at, opacity)) alphas.setX(at, opacity).needsUpdate = true;
  }

  /** Sends the parts written since the last frame to the GPU and returns their number. */
  upload(): number {
    const { mesh, written } = this;
    this.written = 0;
    mesh.count = written;
    mesh.visible = written > 0;
    if (written > 0) {
      mesh.instanceMatrix.clearUpdateRanges();
      mesh.instanceMatrix.addUpdateRange(0, written * 16);
      mesh.instanceMatrix.needsUpdate = true;
    }
    return written;
  }
}
