/** Draws the equal parts of many objects in one call: one shape and one look, each in its own place and colour. */
import {
  type BufferGeometry,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  type Mesh,
  type MeshBasicMaterial,
  type MeshStandardMaterial,
} from "three";

export type PartMaterial = MeshBasicMaterial | MeshStandardMaterial;
export type Part = Mesh<BufferGeometry, PartMaterial>;

const START_CAPACITY = 64;

/** Whether a buffer of single-precision numbers holds a value. */
const isAt = (numbers: ArrayLike<number>, place: number, value: number) => numbers[place] === Math.fround(value);

export class PartPool {
  readonly mesh: InstancedMesh<BufferGeometry, PartMaterial>;
  private written = 0;

  /** The first part tells how all of them look. */
  constructor(first: Part) {
    const geometry = first.geometry.clone();
    geometry.userData = { keepAlive: true };
    const material = first.material.clone();
    material.color.set(0xffffff);
    material.opacity = 1;
    // Solid parts come before all light, unless they are sorted with it.
    if (first.renderOrder > 0) material.transparent = true;
    material.userData = { keepAlive: true };
    material.onBeforeCompile = (shader) => {
      const source = shader.vertexShader.replace("#include <color_vertex>", "$&\nvColor.a *= instanceAlpha;");
      shader.vertexShader = `attribute float instanceAlpha;\n${source}`;
    };
    material.customProgramCacheKey = () => "virizaProjectileBatch";

    this.mesh = new InstancedMesh(geometry, material, 0);
    this.mesh.name = "virizaProjectileBatch";
    this.mesh.frustumCulled = false;
    this.mesh.renderOrder = first.renderOrder;
    this.resize(START_CAPACITY);
  }

  private resize(capacity: number): void {
    const { mesh } = this;
    const buffer = (old: ArrayLike<number> | undefined, size: number) => {
      const attribute = new InstancedBufferAttribute(new Float32Array(capacity * size), size);
      if (old) attribute.array.set(old);
      return attribute.setUsage(DynamicDrawUsage);
    };
    // The graphics card gives the old buffers back; shape and place in the scene stay.
    mesh.dispose();
    mesh.geometry.dispose();
    mesh.instanceMatrix = buffer(mesh.instanceMatrix.array, 16);
    mesh.instanceColor = buffer(mesh.instanceColor?.array, 3);
    mesh.geometry.setAttribute("instanceAlpha", buffer(mesh.geometry.attributes.instanceAlpha?.array, 1));
  }

  /** Adds a part to the next picture. */
  write({ matrixWorld, material }: Part, opacity: number): void {
    const { mesh } = this;
    const at = this.written++;
    if (at === mesh.instanceMatrix.count) this.resize(at * 2);
    matrixWorld.toArray(mesh.instanceMatrix.array, at * 16);
    // Colours hardly change from picture to picture, and each buffer that goes to the graphics card costs time.
    const { r, g, b } = material.color;
    const colors = mesh.instanceColor as InstancedBufferAttribute;
    if (!isAt(colors.array, at * 3, r) || !isAt(colors.array, at * 3 + 1, g) || !isAt(colors.array, at * 3 + 2, b)) {
      colors.setXYZ(at, r, g, b).needsUpdate = true;
    }
    const alphas = mesh.geometry.attributes.instanceAlpha as InstancedBufferAttribute;
    if (!isAt(alphas.array, at, opacity)) alphas.setX(at, opacity).needsUpdate = true;
  }

  /** Shows what was written since the last time; returns how many parts. */
  show(): number {
    const { mesh, written } = this;
    this.written = 0;
    mesh.count = written;
    mesh.visible = written > 0;
    if (written > 0) mesh.instanceMatrix.needsUpdate = true;
    return written;
  }
}
