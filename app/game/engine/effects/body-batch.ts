/** Solid things that are written anew for every picture: equal ones are one draw, and nothing has to be taken away. */
import { type BufferGeometry, Color, DynamicDrawUsage, InstancedMesh, type Material, type Matrix4 } from "three";

const WHITE = new Color(0xffffff);

/** All there are; they are shown together. */
export const bodyBatches: BodyBatch[] = [];

export class BodyBatch {
  readonly mesh: InstancedMesh;
  private count = 0;
  /** Drawn once while still empty, it has its shader ready before the first use. Other lights want that again. */
  isWarm = false;

  constructor(
    name: string,
    shape: BufferGeometry,
    material: Material,
    private readonly capacity: number,
  ) {
    shape.userData.keepAlive = material.userData.keepAlive = true;
    bodyBatches.push(this);
    this.mesh = new InstancedMesh(shape, material, capacity);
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

  /** Gives all bodies another shape. */
  reshape(shape: BufferGeometry): void {
    this.mesh.geometry.dispose();
    this.mesh.geometry = shape;
    shape.userData.keepAlive = true;
  }

  /** Adds one body to the next picture. */
  write(place: Matrix4, color = WHITE): void {
    if (this.count === this.capacity) return;
    this.mesh.setMatrixAt(this.count, place);
    this.mesh.setColorAt(this.count++, color);
  }

  /** Hands over what was written since the last picture. */
  show(): void {
    const { mesh, count } = this;
    mesh.count = count;
    mesh.visible = count > 0 || !this.isWarm;
    this.count = 0;
    if (count === 0) return;
    mesh.instanceMatrix.needsUpdate = true;
    if (mesh.instanceColor) mesh.instanceColor.needsUpdate = true;
  }
}
