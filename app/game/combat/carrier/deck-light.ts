/**
 * The light on the deck. It hardly changes from one pixel to the next, so it is rendered into a small texture, and the
 * deck only multiplies its paint by that. This costs a fraction of lighting every pixel of the largest thing on the
 * screen.
 */
import {
  type BufferGeometry,
  Color,
  DirectionalLight,
  HalfFloatType,
  Light,
  type Material,
  Matrix4,
  Mesh,
  type MeshBasicMaterial,
  type MeshLambertMaterial,
  PerspectiveCamera,
  Scene,
  WebGLRenderTarget,
} from "three";
import { stage } from "../../core/state/stage";
import { substitutes } from "../../engine/effects/combat-lights";

/** The light texture's width in pixels. */
const SIDE = 256;

export class DeckLight {
  private readonly target = new WebGLRenderTarget(SIDE, SIDE, { type: HalfFloatType, depthBuffer: false });
  private readonly scene = new Scene();
  private readonly camera = new PerspectiveCamera();
  private readonly fromAbove: Matrix4;
  private readonly toDeck = new Matrix4();

  /** False until the texture has been rendered for the first time. */
  isLit = false;

  /** `metal` is what the light falls on. */
  constructor(
    private readonly deck: Mesh<BufferGeometry, MeshBasicMaterial>,
    private readonly metal: Material,
    radius: number,
  ) {
    const { texture } = this.target;
    // The outermost pixels are only partly on the deck, so the deck's edge takes its light from a little further in.
    texture.center.set(0.5, 0.5);
    texture.repeat.setScalar(1 - 3 / SIDE);
    deck.material.lightMap = texture;
    deck.material.lightMapIntensity = Math.PI;
    // The deck's local x and z become the texture's sides.
    this.fromAbove = new Matrix4().set(1 / radius, 0, 0, 0, 0, 0, -1 / radius, 0, 0, 0, 0, 0, 0, 0, 0, 1);
    this.scene.matrixWorldAutoUpdate = this.camera.matrixWorldAutoUpdate = false;
  }

  /** Renders the deck from above, but with the highlights and reflections that the game's camera sees. */
  update(): void {
    const { renderer, scene, camera } = stage;
    this.isLit = true;
    if (this.scene.children.length === 0) {
      const surface = new Mesh(this.deck.geometry, this.metal);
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

/** In low quality, no lamps shine on the deck, so the light is the same everywhere and becomes part of its colour. */
export class EvenDeckLight {
  isLit = false;
  private readonly share = new Color();

  constructor(
    private readonly surface: MeshBasicMaterial,
    private readonly metal: MeshLambertMaterial,
  ) {}

  update(): void {
    const { color } = this.surface;
    this.isLit = true;
    color.setScalar(0);
    for (const light of stage.scene.children) {
      if (!(light instanceof Light) || !light.visible) continue;
      const slope = light instanceof DirectionalLight ? light.position.y / light.position.length() : 1;
      color.add(this.share.copy(light.color).multiplyScalar((slope * light.intensity) / Math.PI));
    }
    color.multiply(this.metal.color);
  }

  dispose(): void {
    this.metal.dispose();
  }
}
