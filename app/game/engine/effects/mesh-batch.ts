/**
 * Solid meshes in immediate mode: callers write every instance again for each frame, and all instances of a batch are
 * one draw call. What isn't written disappears, so nothing has to be removed.
 */
import { type BufferGeometry, Color, DynamicDrawUsage, InstancedMesh, type Material, Matrix4 } from "three";

const WHITE = new Color(0xffffff);
const NOTHING = new Matrix4().makeScale(0, 0, 0);

/** Every batch, for the upload once per frame. */
export const meshBatches: MeshBatch[] = [];

export class MeshBatch {
  readonly mesh: InstancedMesh;
  private count = 0;
  /**
   * False until the batch was drawn once. It is drawn with an instance of size 0 to compile its shader before the first
   * use. A change in the number of lights needs new shaders and resets this.
   */
  isWarm = false;

  constructor(
    name: string,
    geometry: BufferGeometry,
    material: Material,
    private readonly capacity: number,
  ) {
    geometry.userData.keepAlive = material.userData.keepAlive = true;
    meshBatches.push(this);
    this.mesh = new InstancedMesh(geometry, material, capacity);
    this.mesh.name = name;
    this.mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    this.mesh.setColorAt(0, WHITE);
    this.mesh.count = 0;
    this.mesh.frustumCulled = false;
    this.mesh.matrixAutoUpdate = false;
    this.mesh.onAfterRender = () => {
      this.isWarm = true;
    };
  }

  /** Replaces the geometry of all instances. */
  setGeometry(geometry: BufferGeometry): void {
    this.mesh.geometry.dispose();
    this.mesh.geometry = geometry;
    geometry.userData.keepAlive = true;
  }

  /** Adds one instance to the next frame; ignored when the batch is full. */
  write(matrix: Matrix4, color = WHITE): void {
    if (this.count === this.capacity) return;
    this.mesh.setMatrixAt(this.count, matrix);
    this.mesh.setColorAt(this.count++, color);
  }

  /** Sends the instances written since the last frame to the GPU. */
  upload(): void {
    if (this.count === 0 && !this.isWarm) this.write(NOTHING);
    const { mesh, count } = this;
    mesh.count = count;
    mesh.visible = count > 0;
    this.count = 0;
    if (count === 0) return;
    mesh.instanceMatrix.needsUpdate = true;
    if (mesh.instanceColor) mesh.instanceColor.needsUpdate = true;
  }
}
