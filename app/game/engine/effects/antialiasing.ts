/**
 * Antialiasing that can be turned off at any time. A canvas keeps the antialiasing that it was created with, so a machine
 * that is dropped to low quality would pay for it until the page is reloaded. Therefore the canvas has none, and the
 * scene is rendered into a multisampled buffer first.
 */
import {
  Light,
  Mesh,
  type Object3D,
  OrthographicCamera,
  PlaneGeometry,
  ShaderMaterial,
  SRGBColorSpace,
  type Texture,
  Vector2,
  WebGLRenderTarget,
} from "three";
import { ops, wrap } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";

const SAMPLES = 4;

const image = { value: null as Texture | null };
const copy = new Mesh(
  new PlaneGeometry(2, 2),
  new ShaderMaterial({
    uniforms: { image },
    vertexShader: "void main() { gl_Position = vec4(position.xy, 0.0, 1.0); }",
    fragmentShader: /* glsl */ `
      uniform sampler2D image;
      void main() {
        gl_FragColor = vec4(texelFetch(image, ivec2(gl_FragCoord.xy), 0).rgb, 1.0);
      }
    `,
    depthTest: false,
    depthWrite: false,
  }),
);
copy.frustumCulled = false;
const copyCamera = new OrthographicCamera();

let buffer: WebGLRenderTarget | null = null;
const size = new Vector2();

/** The buffer at the canvas's current size. */
function fittingBuffer(): WebGLRenderTarget {
  stage.renderer.getDrawingBufferSize(size);
  if (buffer?.width === size.x && buffer.height === size.y) return buffer;
  disposeBuffer();
  buffer = new WebGLRenderTarget(size.x, size.y, { samples: SAMPLES, resolveDepthBuffer: false });
  // Materials then render the same colours as for the canvas, and with the same shaders.
  Object.assign(buffer, { isXRRenderTarget: true });
  buffer.texture.colorSpace = SRGBColorSpace;
  buffer.texture.internalFormat = "RGBA8";
  image.value = buffer.texture;
  stage.renderer.initRenderTarget(buffer); // while it has its samples, or it could never use them
  return buffer;
}

function disposeBuffer(): void {
  buffer?.dispose();
  buffer = null;
}

/** Renders with this many samples per pixel from now on; 0 turns multisampling off. */
function startRendering(target: WebGLRenderTarget, samples: number): void {
  target.samples = samples;
  stage.renderer.setRenderTarget(target);
}

/**
 * Without multisampling, the graphics driver has to compile every shader once more. To keep a fight smooth, it gets a few
 * objects per frame to draw that way, and only then does the picture change.
 */
const OBJECTS_PER_FRAME = 3;
const LAYER = 31;
/** The objects that are left. Null while the game uses multisampling. */
let waiting: Object3D[] | null = null;

function prepareNextObjects(target: WebGLRenderTarget, objects: Object3D[]): void {
  const { renderer, scene, camera } = stage;
  const next = objects.splice(-OBJECTS_PER_FRAME);
  const { mask } = camera.layers;
  camera.layers.set(LAYER);
  for (const object of next) object.layers.enable(LAYER);
  startRendering(target, 0);
  renderer.render(scene, camera);
  for (const object of next) object.layers.disable(LAYER);
  camera.layers.mask = mask;
}

function visibleObjects(): Object3D[] {
  const objects: Object3D[] = [];
  stage.scene.traverseVisible((node) => {
    if (node instanceof Light) node.layers.enable(LAYER);
    else if ("material" in node) objects.push(node);
  });
  return objects;
}

wrap("drawScene", "antialiasing", (next) => (now) => {
  const isWanted = ops.getQualityPreset().antialias;
  if (!isWanted && !(buffer && run.gameRunning)) {
    disposeBuffer();
    return next(now);
  }
  const target = fittingBuffer();
  waiting = isWanted ? null : (waiting ?? visibleObjects());
  if (waiting?.length) prepareNextObjects(target, waiting);
  startRendering(target, waiting?.length === 0 ? 0 : SAMPLES);
  next(now);
  stage.renderer.setRenderTarget(null);
  stage.renderer.render(copy, copyCamera);
});
