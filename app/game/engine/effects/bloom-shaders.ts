/** The shader passes of the bloom: extract the bright parts, blur them, add them to the frame. */
import { ShaderMaterial, type Texture, Vector2 } from "three";

/**
 * The position is used directly as clip coordinates, so a 2 by 2 plane fills the target whatever
 * the camera is.
 */
const VERTEX = /* glsl */ `
  varying vec2 vUv;
  void main() {
    vUv = uv;
    gl_Position = vec4(position.xy, 0.0, 1.0);
  }
`;

/**
 * The glow fades in above the threshold: with 0.58, a pixel whose strongest channel is 0.58 gives
 * nothing, and one at 0.86 or more gives its full colour. Each sample lies on the corner between
 * four pixels, so the image needs linear filtering to average them.
 */
const BRIGHT = /* glsl */ `
  uniform sampler2D image;
  uniform vec2 texel;
  uniform float threshold;
  varying vec2 vUv;

  vec3 brightAt(vec2 offset) {
    vec3 color = texture2D(image, vUv + offset * texel).rgb;
    return color * smoothstep(threshold, threshold + 0.28, max(color.r, max(color.g, color.b)));
  }

  // Four samples cover all sixteen pixels of the frame that this one stands for. With fewer, sparks would flicker.
  void main() {
    vec3 sum = brightAt(vec2(-1.0)) + brightAt(vec2(1.0)) + brightAt(vec2(-1.0, 1.0)) + brightAt(vec2(1.0, -1.0));
    gl_FragColor = vec4(sum * 0.25, 1.0);
  }
`;

/**
 * Blurs along `reach` only, so a round blur takes two passes. The offsets lie between texels,
 * where linear filtering blends two of them: five reads cover nine texels. The weights add up to
 * 1, which keeps the brightness.
 */
const BLUR = /* glsl */ `
  uniform sampler2D image;
  uniform vec2 reach;
  varying vec2 vUv;

  void main() {
    vec3 sum = texture2D(image, vUv).rgb * 0.2270270;
    sum += (texture2D(image, vUv + reach * 1.3846153).rgb + texture2D(image, vUv - reach * 1.3846153).rgb) * 0.3162162;
    sum += (texture2D(image, vUv + reach * 3.2307692).rgb + texture2D(image, vUv - reach * 3.2307692).rgb) * 0.0702702;
    gl_FragColor = vec4(sum, 1.0);
  }
`;

/**
 * Bright pixels take less glow: black gets all of it, white only 40%.
 */
const SCREEN = /* glsl */ `
  uniform sampler2D image;
  uniform sampler2D glow;
  uniform float strength;
  varying vec2 vUv;

  void main() {
    vec3 base = texture2D(image, vUv).rgb;
    vec3 lit = base + texture2D(glow, vUv).rgb * strength * (1.0 - 0.6 * base);
    // Scales colours that are too bright for the screen, so that they keep their hue.
    gl_FragColor = vec4(lit / max(1.0, max(lit.r, max(lit.g, lit.b))), 1.0);
  }
`;

function pass<U extends ShaderMaterial["uniforms"]>(fragmentShader: string, uniforms: U) {
  const material = new ShaderMaterial({
    vertexShader: VERTEX,
    fragmentShader,
    uniforms,
    depthTest: false,
    depthWrite: false,
    toneMapped: false,
  });
  // The material keeps this same `uniforms` object, so values set through it reach the shader,
  // with their types intact.
  return { material, uniforms };
}

const textureUniform = () => ({ value: null as Texture | null });

export const brightPass = pass(BRIGHT, {
  image: textureUniform(),
  texel: { value: new Vector2() },
  threshold: { value: 0 },
});
export const blurPass = pass(BLUR, { image: textureUniform(), reach: { value: new Vector2() } });
export const screenPass = pass(SCREEN, { image: textureUniform(), glow: textureUniform(), strength: { value: 0 } });
