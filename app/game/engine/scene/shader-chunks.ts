/**
 * Replaces functions that three.js runs for every pixel with cheaper ones. Without a graphics card, powers and sines cost
 * as much as the rest of a simple material.
 */
import { ShaderChunk } from "three";

/** Linear to sRGB, at most 1.5/255 off. */
const TO_SRGB = /* glsl */ `
  vec4 sRGBTransferOETF(in vec4 value) {
    vec3 root = sqrt(value.rgb);
    return vec4(root * 1.6047603 - sqrt(root) * 0.1859273 + value.rgb * (value.rgb * 0.1189301 - 0.5427972), value.a);
  }
`;
ShaderChunk.colorspace_pars_fragment = ShaderChunk.colorspace_pars_fragment.replace(
  "vec4 sRGBTransferOETF",
  `${TO_SRGB}\nvec4 exactTransferOETF`,
);

// Without three.js's matrix between two equal colour spaces.
ShaderChunk.colorspace_fragment = /* glsl */ `
  #ifdef TONE_MAPPING
    gl_FragColor = sRGBTransferOETF(gl_FragColor);
  #else
    gl_FragColor = linearToOutputTexel(gl_FragColor);
  #endif
`;

ShaderChunk.dithering_pars_fragment = /* glsl */ `
  #ifdef DITHERING
    vec3 dithering(vec3 color) {
      float noise = fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584))));
      return color + vec3(0.00392, -0.00392, 0.00392) * (0.5 - noise);
    }
  #endif
`;
