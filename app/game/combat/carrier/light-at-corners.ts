/**
 * Lights a material per vertex instead of per pixel. On large, even surfaces this looks the same and costs a fifth.
 * With a roughness map, each vertex is lit as both matt and polished, and each pixel blends the two. The colour map
 * must be loaded as data (without conversion to linear colours): the shader converts it.
 */

import { type MeshLambertMaterial, MeshStandardMaterial, ShaderChunk } from "three";
import { SRGB_TO_LINEAR } from "../../engine/scene/canvas-textures";

/**
 * Declared once for both shaders, because the varyings must match. Reflected light is treated as a
 * straight line over surface colour, so a pixel only needs light + colour * tint: light 0.2, tint
 * 0.5 and colour 0.4 give 0.2 + 0.4 * 0.5 = 0.4. That keeps the texture sharp although the light
 * is only known at the vertices.
 */
const VARYINGS = /* glsl */ `
  // Light reflected by a black surface, and the additional light per unit of surface colour.
  varying vec3 vMattLight;
  varying vec3 vMattTint;
  #ifdef USE_ROUGHNESSMAP
    varying vec3 vPolishedLight;
    varying vec3 vPolishedTint;
  #endif
  #ifdef IN_SHADOW
    varying vec3 vShade; // share of the light that remains in the first lamp's shadow
  #endif
`;

/** Roughness of polished areas, relative to the material's. A roughness map only works together with a colour map. */
const POLISHED = "0.45";

/** The standard lighting of three.js, as a function for the vertex shader. */
const lighting = (kind: "physical" | "lambert") => /* glsl */ `
  #define dFdx(value) ((value) * 0.0)
  #define dFdy(value) ((value) * 0.0)
  uniform vec3 diffuse;
  uniform float roughness;
  uniform float metalness;
  #include <bsdfs>
  #include <envmap_common_pars_fragment>
  #include <envmap_physical_pars_fragment>
  #include <lights_pars_begin>
  #include <lights_${kind}_pars_fragment>

  vec3 lightOn(vec3 color, float roughnessFactor, float firstLamp, vec3 vViewPosition, vec3 normal) {
    vec4 diffuseColor = vec4(color, 1.0);
    float metalnessFactor = metalness;
    const float specularStrength = 1.0;
    vec3 nonPerturbedNormal = normal;
    ReflectedLight reflectedLight = ReflectedLight(vec3(0.0), vec3(0.0), vec3(0.0), vec3(0.0));
    #include <lights_${kind}_fragment>
    ${ShaderChunk.lights_fragment_begin.replace(
      "getDirectionalLightInfo( directionalLight, directLight );",
      "$& if ( UNROLLED_LOOP_INDEX == 0 ) directLight.color *= firstLamp;",
    )}
    #include <lights_fragment_maps>
    #include <lights_fragment_end>
    return reflectedLight.directDiffuse + reflectedLight.indirectDiffuse + reflectedLight.directSpecular + reflectedLight.indirectSpecular;
  }
`;

/**
 * Lights each vertex with black and with a dark tone, and gets the tint from the difference: with
 * tone 0.1, results of 0.05 and 0.25 give (0.25 - 0.05) / 0.1 = 2. As tone is a divisor, a
 * textured material's colour needs every channel above 0. USE_SHADOWMAP is off only around the
 * lighting function, so that its chunks don't sample shadow maps here, and is back on for the
 * chunk that computes the shadow coordinates. IN_SHADOW also needs a colour map, because `tone`
 * and `lit` exist only with one.
 */
const vertex = (kind: "physical" | "lambert") => /* glsl */ `
  #include <common>
  #include <uv_pars_vertex>
  #include <color_pars_vertex>
  #include <fog_pars_vertex>
  #include <shadowmap_pars_vertex>
  ${VARYINGS}
  // Shadows are applied per pixel, in the fragment shader.
  #ifdef USE_SHADOWMAP
    #define HAS_SHADOWS
    #undef USE_SHADOWMAP
  #endif
  ${lighting(kind)}
  #ifdef HAS_SHADOWS
    #define USE_SHADOWMAP
  #endif

  void main() {
    #include <uv_vertex>
    #include <color_vertex>
    #include <beginnormal_vertex>
    #include <defaultnormal_vertex>
    #include <begin_vertex>
    #include <project_vertex>
    #include <worldpos_vertex>
    #include <shadowmap_vertex>
    #include <fog_vertex>
    vec3 towards = -mvPosition.xyz;
    vec3 up = normalize(transformedNormal);
    #ifdef DOUBLE_SIDED
      up = faceforward(up, -towards, up);
    #endif
    #ifdef USE_MAP
      vec3 tone = diffuse * 0.1; // about as dark as the textures
      vMattLight = lightOn(vec3(0.0), roughness, 1.0, towards, up);
      vec3 lit = lightOn(tone, roughness, 1.0, towards, up);
      vMattTint = (lit - vMattLight) / tone;
    #else
      vMattLight = lightOn(diffuse, roughness, 1.0, towards, up);
    #endif
    #ifdef USE_ROUGHNESSMAP
      vPolishedLight = lightOn(vec3(0.0), roughness * ${POLISHED}, 1.0, towards, up);
      vPolishedTint = (lightOn(tone, roughness * ${POLISHED}, 1.0, towards, up) - vPolishedLight) / tone;
    #endif
    #if defined(HAS_SHADOWS) && defined(IN_SHADOW)
      vShade = lightOn(tone, roughness, 0.0, towards, up) / max(lit, vec3(1e-5));
    #endif
  }
`;

/**
 * Puts the light together per pixel. A roughness value of 1 is fully matt, and 0.45 or less is
 * fully polished. In between the share is squared: 0.725 gives polish 0.275 / 0.55 = 0.5, so only
 * a quarter of the polished light. Without a colour map, `vMattLight` already contains the surface
 * colour and must not be multiplied by it again. Only the first directional lamp's shadow counts,
 * and glow is added after it, so windows and lamps stay bright in the shade.
 */
const FRAGMENT = /* glsl */ `
  uniform vec3 diffuse;
  uniform vec3 emissive;
  uniform float opacity;
  #include <common>
  #include <dithering_pars_fragment>
  #include <color_pars_fragment>
  #include <uv_pars_fragment>
  #include <map_pars_fragment>
  #include <emissivemap_pars_fragment>
  #include <roughnessmap_pars_fragment>
  #include <fog_pars_fragment>
  #include <shadowmap_pars_fragment>
  ${VARYINGS}
  ${SRGB_TO_LINEAR}

  void main() {
    vec4 diffuseColor = vec4(diffuse, opacity);
    vec3 totalEmissiveRadiance = emissive;
    #ifdef USE_MAP
      diffuseColor.rgb *= lightOfPaint(texture2D(map, vMapUv).rgb);
    #endif
    #include <color_fragment>
    #include <emissivemap_fragment>
    #ifdef USE_ROUGHNESSMAP
      // Half-polished surfaces have much weaker highlights than half of the polished ones'.
      float polish = clamp((1.0 - texture2D(roughnessMap, vRoughnessMapUv).g) / (1.0 - ${POLISHED}), 0.0, 1.0);
      float matt = 1.0 - polish * polish;
      vec3 outgoingLight = mix(vPolishedLight, vMattLight, matt) + diffuseColor.rgb * mix(vPolishedTint, vMattTint, matt);
    #else
      vec3 outgoingLight = vMattLight;
      #ifdef USE_MAP
        outgoingLight += diffuseColor.rgb * vMattTint;
      #endif
    #endif
    #if defined(USE_SHADOWMAP) && defined(IN_SHADOW) && NUM_DIR_LIGHT_SHADOWS > 0
      DirectionalLightShadow shadow = directionalLightShadows[0];
      float lamp = getShadow(directionalShadowMap[0], shadow.shadowMapSize, shadow.shadowIntensity, shadow.shadowBias, shadow.shadowRadius, vDirectionalShadowCoord[0]);
      outgoingLight *= mix(vShade, vec3(1.0), lamp);
    #endif
    outgoingLight += totalEmissiveRadiance;
    #include <opaque_fragment>
    #include <tonemapping_fragment>
    #include <colorspace_fragment>
    #include <fog_fragment>
    #include <dithering_fragment>
  }
`;

/**
 * Changes the given material itself and returns it for chaining. Call it before the material is
 * first drawn, because three.js runs the hook only when it builds the program. An earlier
 * `onBeforeCompile` or cache key on the material is replaced. Light is interpolated between
 * vertices, so a highlight smaller than a triangle can get lost.
 */
export function lightAtCorners<M extends MeshStandardMaterial | MeshLambertMaterial>(material: M): M {
  const isPolished = material instanceof MeshStandardMaterial;
  material.onBeforeCompile = (shader) => {
    // The cast reaches two fields that the declared type of `shader` lacks. The vertex shader
    // needs them as defines, because it samples the environment map itself. The added ".0" makes a
    // whole number a GLSL float: 8 becomes 8.0.
    const { envMapMaxLod, envMapPMREM } = shader as unknown as { envMapMaxLod: number; envMapPMREM: boolean };
    const sky = envMapPMREM ? `#define ENVMAP_TYPE_PMREM\n#define ENVMAP_MAX_LOD ${envMapMaxLod}.0\n` : "";
    // The defines must come first, because the included chunks test them while the shader is
    // preprocessed from top to bottom.
    shader.vertexShader = `#define ${isPolished ? "STANDARD" : "LAMBERT"}\n${sky}${vertex(isPolished ? "physical" : "lambert")}`;
    shader.fragmentShader = FRAGMENT;
  };
  // By default three.js uses the source text of `onBeforeCompile` as this key, and that text is
  // the same for both kinds of material. The flag keeps their programs apart, while materials of
  // one kind can still share.
  material.customProgramCacheKey = () => `lightAtCorners ${isPolished}`;
  return material;
}
