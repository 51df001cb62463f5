/**
 * The painted sky in its final colours, for low quality. It is rendered once for each sky, so that the largest thing on
 * the screen needs no tone mapping in every frame.
 */
import { Mesh, OrthographicCamera, PlaneGeometry, ShaderMaterial, type Texture, WebGLRenderTarget } from "three";
import { stage } from "../../core/state/stage";
import { SRGB_TO_LINEAR } from "./canvas-textures";

const target = new WebGLRenderTarget(1, 1, { depthBuffer: false });

const uniforms = { painting: { value: null as Texture | null }, toneMappingExposure: { value: 1 } };
const material = new ShaderMaterial({
  uniforms,
  vertexShader: /* glsl */ `
    varying vec2 vUv;
    void main() {
      vUv = uv;
      gl_Position = vec4(position.xy, 0.0, 1.0);
    }
  `,
  fragmentShader: /* glsl */ `
    uniform sampler2D painting;
    varying vec2 vUv;
    #include <tonemapping_pars_fragment>
    ${SRGB_TO_LINEAR}
    void main() {
      vec3 light = lightOfPaint(texture2D(painting, vUv).rgb);
      gl_FragColor = sRGBTransferOETF(vec4(ACESFilmicToneMapping(light), 1.0));
    }
  `,
});
const canvas = new Mesh(new PlaneGeometry(2, 2), material);
const camera = new OrthographicCamera();

export const skyPicture = { value: target.texture };

/** Shows this painting of the sky from now on. */
export function updateSkyPicture(painting: Texture): void {
  if (uniforms.painting.value === painting) return;
  const { renderer } = stage;
  uniforms.painting.value = painting;
  uniforms.toneMappingExposure.value = renderer.toneMappingExposure;
  target.setSize(painting.width, painting.height);
  renderer.setRenderTarget(target);
  renderer.render(canvas, camera);
  renderer.setRenderTarget(null);
}

/** Renders it again with the next frame, after the WebGL context was lost. */
export function resetSkyPicture(): void {
  uniforms.painting.value = null;
}
