/**
 * The light on the deck. It hardly changes from one pixel to the next, so it is rendered into a small texture, and the
 * deck only multiplies its paint by that. This costs a fraction of lighting every pixel of the largest thing on the
 * screen.
 */
import {
  type BufferGeometry,
  HalfFloatType,
  Light,
  type Material,
  Matrix4,
  Mesh,
  type Object3D,
  PerspectiveCamera,
  Scene,
  WebGLRenderTarget,
} from "three";
import { stage } from "../../core/state/stage";
import { substitutes } from "../../engine/effects/shader-cache";

export class DeckLight {
  private readonly target: WebGLRenderTarget;
  private readonly scene = new Scene();
  private readonly camera = new PerspectiveCamera();
  private readonly fromAbove: Matrix4;
  private readonly toDeck = new Matrix4();

  /** False until the texture has been rendered for the first time. */
  isLit = false;

  /** `metal` is what the light falls on, and `side` the texture's width in pixels. */
  constructor(
    private readonly deck: Object3D,
    private readonly shape: BufferGeometry,
    private readonly metal: Material,
    radius: number,
    side: number,
  ) {
    this.target = new WebGLRenderTarget(side, side, { type: HalfFloatType, depthBuffer: false });
    // The outermost pixels are only partly on the deck, so the deck's edge takes its light from a little further in.
    this.texture.center.set(0.5, 0.5);
    this.texture.repeat.setScalar(1 - 3 / side);
    // The deck's local x and z become the texture's sides.
    this.fromAbove = new Matrix4().set(1 / radius, 0, 0, 0, 0, 0, -1 / radius, 0, 0, 0, 0, 0, 0, 0, 0, 1);
    this.scene.matrixWorldAutoUpdate = this.camera.matrixWorldAutoUpdate = false;
  }

  get texture() {
    return this.target.texture;
  }

  /** Renders the deck from above, but with the highlights and reflections that the game's camera sees. */
  update(): void {
    const { renderer, scene, camera } = stage;
    this.isLit = true;
    if (this.scene.children.length === 0) {
      const surface = new Mesh(this.shape, this.metal);
      surface.matrixWorld = this.deck.matrixWorld;
      surface.receiveShadow = true;
      surface.frustumCulled = false;
      // The lights stay in the game's scene.
      this.scene.children = [
        surface,
        ...scene.children.filter((node) => node instanceof Light || node === substitutes),
      ];
    }
    this.scene.environment = scene.environment;
    this.scene.environmentIntensity = scene.environmentIntensity;
    camera.updateMatrixWorld();
    this.toDeck.copy(this.deck.matrixWorld).invert();
    this.camera.matrixWorld.copy(camera.matrixWorld);
    this.camera.matrixWorldInverse.copy(camera.matrixWorldInverse);
    this.camera.projectionMatrix.multiplyMatrices(this.fromAbove, this.toDeck).multiply(camera.matrixWorld);

    const target = renderer.getRenderTarget();
    const { autoUpdate } = renderer.shadowMap;
    renderer.shadowMap.autoUpdate = false;
    renderer.setRenderTarget(this.target);
    renderer.render(this.scene, this.camera);
    renderer.setRenderTarget(target);
    renderer.shadowMap.autoUpdate = autoUpdate;
  }

  dispose(): void {
    this.target.dispose();
    this.metal.dispose();
  }
}
