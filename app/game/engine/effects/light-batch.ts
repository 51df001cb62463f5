/**
 * Light that is written anew for every picture: one draw for all of it, however much there is. Nothing in it lives on,
 * so nothing has to be taken away.
 */
import {
  type BufferGeometry,
  Color,
  DynamicDrawUsage,
  InstancedBufferGeometry,
  InstancedInterleavedBuffer,
  InterleavedBufferAttribute,
  Mesh,
  type ShaderMaterial,
  type Vector3Like,
} from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";

/** Numbers per light, laid out as the shaders read them. */
const LAYOUT = { spot: 4, aim: 4, tint: 4, kind: 1 } as const;
const STRIDE = 13;

const ORIGIN: Vector3Like = { x: 0, y: 0, z: 0 };
const tint = new Color();

export class LightBatch {
  readonly mesh: Mesh<InstancedBufferGeometry, ShaderMaterial>;
  private readonly numbers: Float32Array;
  private readonly buffer: InstancedInterleavedBuffer;
  private readonly upload = { start: 0, count: 0 };
  private count = 0;
  /** Drawn once while still empty, it has its shader ready before the first use. */
  private isWarm = false;

  constructor(
    name: string,
    shape: BufferGeometry,
    material: ShaderMaterial,
    private readonly capacity: number,
  ) {
    this.numbers = new Float32Array(capacity * STRIDE);
    this.buffer = new InstancedInterleavedBuffer(this.numbers, STRIDE);
    this.buffer.setUsage(DynamicDrawUsage);
    const geometry = new InstancedBufferGeometry();
    geometry.index = shape.index;
    geometry.setAttribute("position", shape.getAttribute("position"));
    let offset = 0;
    for (const [attribute, size] of Object.entries(LAYOUT)) {
      geometry.setAttribute(attribute, new InterleavedBufferAttribute(this.buffer, size, offset));
      offset += size;
    }
    geometry.instanceCount = 0;
    geometry.userData.keepAlive = true;

    this.mesh = new Mesh(geometry, material);
    this.mesh.name = name;
    this.mesh.frustumCulled = false;
    this.mesh.matrixAutoUpdate = false;
    this.mesh.renderOrder = DRAW_ORDER.light;
    this.mesh.onAfterRender = () => {
      this.isWarm = true;
    };
  }

  /** Adds one light to the next picture. What `aim` and `turn` say depends on the kind. */
  write(
    kind: number,
    at: Vector3Like,
    size: number,
    color: number,
    opacity: number,
    turn = 0,
    aim: Vector3Like = ORIGIN,
  ): void {
    if (this.count === this.capacity || opacity <= 0 || size <= 0) return;
    const { numbers } = this;
    const place = this.count++ * STRIDE;
    numbers[place] = at.x;
    numbers[place + 1] = at.y;
    numbers[place + 2] = at.z;
    numbers[place + 3] = size;
    numbers[place + 4] = aim.x;
    numbers[place + 5] = aim.y;
    numbers[place + 6] = aim.z;
    numbers[place + 7] = turn;
    // The picture is made of light; colours are meant as they look.
    tint
      .set(color)
      .convertSRGBToLinear()
      .toArray(numbers, place + 8);
    numbers[place + 11] = opacity;
    numbers[place + 12] = kind;
  }

  /** Hands over what was written since the last picture. */
  show(): void {
    const { mesh, buffer, upload, count } = this;
    mesh.geometry.instanceCount = count;
    mesh.visible = count > 0 || !this.isWarm;
    this.count = 0;
    if (count === 0) return;
    upload.count = count * STRIDE;
    if (buffer.updateRanges.length === 0) buffer.updateRanges.push(upload);
    buffer.needsUpdate = true;
  }
}
