/**
 * Shaders of the glowing shapes (light-shapes.ts). They blend between additive and normal: purely additive light would
 * look pale over the bright deck, and many overlapping lights would add up to white.
 */

import { CLOUD_NOISE } from "./cloud-noise";
import { SHIP_FADE } from "./ship-fade";

/**
 * Both vertex shaders start with this. The names must match the `LAYOUT` keys in light-batch.ts
 * and light-shapes.ts, because the attributes are bound by name; the order in the buffer comes
 * from `LAYOUT` and not from here. One instance takes 4 + 4 + 4 + 1 = 13 floats. The colour in
 * `tint` is already linear when it arrives. `vTint` and `vKind` are declared again in `PAINT`, so
 * a change of type has to be made in both places.
 */
const ATTRIBUTES = /* glsl */ `
  attribute vec4 spot;  // position and size
  attribute vec4 aim;   // xyz: a beam's far end. w: its opacity there, a flat shape's rotation, or 1 - a dome's height
  attribute vec4 tint;  // colour and opacity
  attribute float kind;
  varying vec4 vTint;
  varying float vKind;
`;

/**
 * Both fragment shaders start with this. `is` compares with a tolerance because `vKind` is an
 * interpolated float. In `glowing`, a heat of 0.5 gives 1.5 times the tint and no white, and from
 * 1 on the result is a plain 1.5. `show` multiplies by the cover only after tone mapping, which
 * isn't linear, so a fading shape keeps its hue. The output is premultiplied, as the material
 * expects: a cover of 0.5 with dense 0.6 gives alpha 0.3, so 70% of the background remains under
 * the added light.
 */
const PAINT = /* glsl */ `
  uniform float time;
  varying vec4 vTint;
  varying float vKind;

  ${CLOUD_NOISE}
  ${SHIP_FADE}

  bool is(float kind) {
    return abs(vKind - kind) < 0.5;
  }

  /** The shape's colour, brighter with more heat and white where the heat is close to 1. */
  vec3 glowing(float heat) {
    float white = smoothstep(0.55, 1.0, heat);
    return mix(vTint.rgb * (1.0 + heat), vec3(1.5), white * white);
  }

  vec2 turned(vec2 at, float angle) {
    float s = sin(angle);
    float c = cos(angle);
    return mat2(c, s, -s, c) * at;
  }

  /** Outputs a colour with the opacity body. At dense = 0 it is purely additive, at 1 it hides the background. */
  void show(vec3 color, float body, float dense) {
    float cover = clamp(vTint.a * body, 0.0, 1.0) * besideShip();
    gl_FragColor = vec4(color, 1.0);
    #include <tonemapping_fragment>
    #include <colorspace_fragment>
    gl_FragColor = vec4(gl_FragColor.rgb * cover, cover * dense);
  }
`;

/**
 * Beams (kind above 5.5) become a ribbon whose side is perpendicular to both the beam and the line
 * of sight; the 1e-6 keeps `normalize` from getting a zero vector when the beam points at the
 * camera. Discs are turned in the world's xz plane, billboards in view space. Only the depth is
 * taken from the point moved forward, scaled back to the old w, so place and size on the screen
 * stay the same. A billboard of size 2 at z = -10 gets the depth of z = -7; at z = -3 the limit
 * stops it at -1.
 */
export const FLAT_VERTEX = /* glsl */ `
  ${ATTRIBUTES}
  varying vec2 vSpot;

  void main() {
    vSpot = position.xy;
    vTint = tint;
    vKind = kind;
    vec4 middle = viewMatrix * vec4(spot.xyz, 1.0);
    vec4 corner;
    // Moved toward the camera, so that neither the deck nor a hull cuts through it.
    float front = 0.5;
    if (kind > 5.5) {
      vec4 far = viewMatrix * vec4(aim.xyz, 1.0);
      vec3 side = normalize(cross(far.xyz - middle.xyz, middle.xyz) + vec3(1e-6, 0.0, 0.0));
      float along = position.y * 0.5 + 0.5;
      corner = vec4(mix(middle.xyz, far.xyz, along) + side * position.x * spot.w, 1.0);
      vTint.a *= mix(1.0, aim.w, along);
    } else {
      float s = sin(aim.w);
      float c = cos(aim.w);
      vec2 turned = mat2(c, s, -s, c) * position.xy * spot.w;
      if (kind > 3.5) {
        corner = viewMatrix * vec4(spot.xyz + vec3(turned.x, 0.0, turned.y), 1.0);
      } else {
        corner = middle + vec4(turned, 0.0, 0.0);
        front = 1.0 + spot.w;
      }
    }
    gl_Position = projectionMatrix * corner;
    vec4 nearer = projectionMatrix * (corner + vec4(0.0, 0.0, min(front, -corner.z - 1.0), 0.0));
    gl_Position.z = nearer.z / nearer.w * gl_Position.w;
  }
`;

/**
 * Beam and streak are tested before the discard at r > 1, since they fill the whole quad and would
 * lose their ends. In `ring`, `fwidth` keeps the line from getting thinner than about a pixel when
 * it is small. The factor 4 in `swirl` must stay a whole number: `atan` jumps by a full turn at
 * the left, which `cos` hides only then. `hole` changes `gl_FragColor` after `show`, so the order
 * matters: it raises alpha to hide the background in the dark centre, except where the disc passes
 * in front.
 */
export const FLAT_FRAGMENT = /* glsl */ `
  ${PAINT}
  varying vec2 vSpot;

  void glow(float r, float rays) {
    float core = exp(-r * r * 26.0);
    float halo = 0.75 * pow(max(0.0, 1.0 - r), 2.4);
    show(glowing(core + rays * 0.4), max(core, halo) + rays, 0.6 + 0.3 * core);
  }

  /** The target marker: the four corners of a diamond. */
  void lock(float r) {
    vec2 p = abs(vSpot);
    float edge = p.x + p.y;
    float line = smoothstep(0.08, 0.03, abs(edge - 0.86)) * smoothstep(0.34, 0.42, abs(p.x - p.y));
    show(glowing(0.3), line + 0.12 * smoothstep(0.9, 0.2, edge), 0.6);
  }

  void ring(float r) {
    float off = (r - 0.9) / max(0.03, fwidth(r));
    float line = exp(-off * off);
    float wisps = cloud(turned(vSpot, time) * 9.0);
    float haze = smoothstep(0.3, 0.9, r) * step(r, 0.9) * (0.15 + 0.6 * wisps * wisps);
    show(glowing(line * 0.75), line + haze, 0.7);
  }

  /** A spiral galaxy with four arms and a bright centre. */
  void swirl(float r) {
    float angle = atan(vSpot.y, vSpot.x);
    float wound = angle * 4.0 + 9.0 * pow(r, 0.6) + time * 7.2;
    float arms = pow(0.5 + 0.5 * cos(wound), 2.5);
    vec2 drift = turned(vSpot, time * 1.8);
    float mist = cloud(drift * 7.0) * 0.6 + cloud(drift * 17.0) * 0.4;
    float stars = smoothstep(0.93, 1.0, cloud(drift * 46.0));
    float edge = smoothstep(1.0, 0.72, r);
    float rim = exp(-pow((r - 0.94) / 0.018, 2.0));
    float core = exp(-r * r * 30.0);
    float body = (arms * (0.35 + 1.1 * mist) + stars * arms + 0.16) * edge + rim + core;
    show(glowing(core + arms * 0.25 + stars), body, 0.75);
  }

  /**
   * A black hole with a glowing disc that passes in front of it. The light from the disc's far side is bent around the
   * dark centre. The side that rotates toward the camera is brighter.
   */
  void hole(float r) {
    float shadow = 0.27;
    float nearSide = 1.0 + 0.55 * vSpot.x / max(r, 0.05);

    float far = (r - shadow) / 0.2;
    float streaks = 0.3 + 0.6 * cloud(vec2(r * 34.0, 1.0)) + 0.6 * cloud(turned(vSpot, time * 1.6) * 11.0);
    float bent = step(0.0, far) * exp(-far * 2.6) * streaks;
    float photons = exp(-pow((r - shadow * 1.05) / 0.012, 2.0));

    vec2 p = vec2(vSpot.x, (vSpot.y + 0.02) / 0.2);
    float d = length(p);
    float bands = 0.15 + 0.8 * cloud(vec2(d * 21.0, 5.0)) + 0.7 * cloud(turned(p, time * 4.8) * 6.0);
    float disc = smoothstep(0.3, 0.4, d) * pow(max(0.0, 1.0 - d), 0.9) * bands * 1.8;
    // The far half of the disc is hidden behind the dark centre.
    if (vSpot.y > -0.02) disc *= smoothstep(shadow * 0.98, shadow * 1.05, r);

    float haze = 0.32 * pow(max(0.0, 1.0 - r), 2.5);
    float light = (bent * 0.9 + disc) * nearSide + photons * 1.2 + haze;
    float dark = smoothstep(shadow, shadow - 0.015, r);
    show(glowing(light * 0.6), light, 0.75);
    float black = dark * vTint.a * (1.0 - clamp(disc, 0.0, 1.0)) * besideShip();
    gl_FragColor = vec4(gl_FragColor.rgb * (1.0 - black), max(gl_FragColor.a, black));
  }

  void beam() {
    float x = abs(vSpot.x);
    float along = vSpot.y * 9.0;
    float core = exp(-x * x * 70.0);
    float halo = pow(1.0 - x, 2.0) * (0.55 + 0.6 * cloud(vec2(vSpot.x * 3.0, along - time * 16.0)));
    show(glowing(core * 1.1 + halo * 0.3), core + halo, 0.5 + 0.4 * core);
  }

  void main() {
    float r = length(vSpot);
    if (is(6.0)) {
      beam();
    } else if (is(7.0)) {
      float x = abs(vSpot.x);
      show(glowing(exp(-x * x * 26.0) * vTint.a), pow(1.0 - x, 1.3), 0.7);
    } else if (r > 1.0) {
      discard;
    } else if (is(0.0)) {
      glow(r, 0.0);
    } else if (is(1.0)) {
      vec2 p = abs(vSpot);
      float rays = exp(-p.y * 55.0) * pow(max(0.0, 1.0 - p.x), 2.0) + exp(-p.x * 55.0) * pow(max(0.0, 1.0 - p.y), 2.0);
      glow(r, rays * 0.85);
    } else if (is(2.0)) {
      lock(r);
    } else if (is(3.0)) {
      hole(r);
    } else if (is(4.0)) {
      ring(r);
    } else {
      swirl(r);
    }
  }
`;

/**
 * The sphere has radius 1 around its origin, so its position is also its normal. The normal
 * ignores the flattening, which lets the fragment shader read the height on the dome from
 * `normal.y` for any shape: a height of 0.6 arrives as `aim.w` = 0.4 and scales y by 0.6.
 * Multiplying with the view matrix on the right undoes the camera's rotation, so `vView` is in
 * world axes like the normal.
 */
export const SHELL_VERTEX = /* glsl */ `
  ${ATTRIBUTES}
  varying vec3 vNormal;
  varying vec3 vView;

  void main() {
    vTint = tint;
    vKind = kind;
    vNormal = position;
    vec3 flattened = vec3(1.0, 1.0 - aim.w, 1.0);
    vec4 place = viewMatrix * vec4(spot.xyz + position * flattened * spot.w, 1.0);
    vView = (vec4(place.xyz, 0.0) * viewMatrix).xyz;
    gl_Position = projectionMatrix * place;
  }
`;

/**
 * `rim` is 0 where the surface faces the camera and 1 at the outline; `abs` makes it work for the
 * inner side too, as both sides are drawn. `hexagon` takes the nearer centre of two shifted grids,
 * whose ids are halves in one and whole numbers in the other, so cells of different grids don't
 * share a twinkle. On the dome, `down` runs from 0 at the top to about 1.57 at the foot. The wave
 * runs on to 2 before it restarts, every 1.67 seconds, so it has faded at the foot by then.
 */
export const SHELL_FRAGMENT = /* glsl */ `
  ${PAINT}
  varying vec3 vNormal;
  varying vec3 vView;

  /** x: the distance from the centre of the hexagon at this point, 0.5 at its edge. yz: which hexagon it is. */
  vec3 hexagon(vec2 at) {
    const vec2 step2 = vec2(1.0, 1.7320508);
    vec4 cell = floor(vec4(at, at - vec2(0.5, 1.0)) / step2.xyxy) + 0.5;
    vec2 a = at - cell.xy * step2;
    vec2 b = at - (cell.zw + 0.5) * step2;
    bool isFirst = dot(a, a) < dot(b, b);
    vec2 off = abs(isFirst ? a : b);
    return vec3(max(dot(off, step2 * 0.5), off.x), isFirst ? cell.xy : cell.zw + 0.5);
  }

  void main() {
    vec3 normal = normalize(vNormal);
    float rim = 1.0 - abs(dot(normal, normalize(vView)));
    if (is(8.0)) {
      float wisps = cloud(normal.xz * 5.0 + vec2(time * 2.0, normal.y * 4.0));
      float edge = pow(rim, 2.6);
      show(glowing(edge * 0.7), edge * 1.2 + 0.4 * wisps * wisps + 0.08, 0.6);
      return;
    }
    if (normal.y < 0.0) discard;
    // The pattern is projected from the top, which hardly distorts the hexagons. It rotates slowly.
    float down = acos(clamp(normal.y, -1.0, 1.0));
    vec2 at = turned(normal.xz / max(length(normal.xz), 1e-4), time * -0.15) * down * 4.6;
    vec3 hex = hexagon(at);
    float line = smoothstep(0.44, 0.49, hex.x);
    float twinkle = pow(0.5 + 0.5 * sin(time * 3.0 + 40.0 * grain(hex.yz)), 6.0);
    // A wave of light runs down the dome.
    float wave = exp(-pow((fract(time * 0.6) * 2.0 - down) / 0.16, 2.0));
    float foot = exp(-normal.y * 16.0);
    float body = line * (0.3 + 0.9 * wave) + twinkle * 0.12 + wave * 0.08 + pow(rim, 3.0) * 0.6 + foot;
    show(glowing(line * 0.4 * wave), body, 0.6);
  }
`;
