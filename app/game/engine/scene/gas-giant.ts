/** The gas giant in the background, with atmosphere and ring, in the colours of the sector. */
import {
  AdditiveBlending,
  Color,
  DoubleSide,
  FrontSide,
  Group,
  Mesh,
  NoBlending,
  RingGeometry,
  ShaderMaterial,
  SphereGeometry,
  type Texture,
  Vector3,
} from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { paintingRandom } from "../../core/values/random";
import { createCanvas, toTexture } from "./canvas-textures";
import { getQualityNumber } from "./quality";
import type { SkyPalette } from "./sky-palettes.data";

/**
 * The fragment shader writes this number and the ring's radii straight before ".0", so they must
 * stay whole: 30.5 would become "30.5.0" and not compile. The planet's shadow on the ring follows
 * it too, softening from 29 to 32 units beside the shadow's axis.
 */
const RADIUS = 30;
/**
 * Tied to EDGE in the shader's veil(): a line of sight that grazes the planet meets this sphere
 * where facing is sqrt(1 - (30 / 32.5)²), about 0.385. If either radius changes, EDGE must follow,
 * or the glow no longer peaks at the planet's edge.
 */
const ATMOSPHERE_RADIUS = 32.5;
const RING = { inner: 40, outer: 62 };

/**
 * The caller adds the group to the scene, and should call fitAspect and setPalette before the
 * first frame: until then the planet sits at the origin and its colours are white.
 */
export interface GasGiant {
  group: Group;
  /** Moves the planet into view. In portrait format the screen is too narrow for its usual position. */
  fitAspect(aspect: number): void;
  setPalette(palette: SkyPalette): void;
  /** Rotates planet and ring; `dt` is in seconds. */
  update(dt: number): void;
}

export function createGasGiant(): GasGiant {
  const colors = { base: new Color(), bands: new Color(), air: new Color() };
  // All three materials hold these same uniform objects, since the spread below copies only
  // references. Changing a value in place therefore reaches every part; replacing one of the
  // objects would cut the parts off from it.
  const shared = {
    base: { value: colors.base },
    bands: { value: colors.bands },
    air: { value: colors.air },
    // The direction of the deck's key light, and the planet's position.
    sun: { value: new Vector3(8, 12, 6).normalize() },
    centre: { value: new Vector3() },
  };
  // `more` is spread last, so a part can override any of the settings. Without forceSinglePass,
  // three.js would draw the transparent, double-sided ring in two passes.
  const material = (part: number, surface: Texture | null, more = {}) =>
    new ShaderMaterial({
      defines: { PART: part },
      uniforms: { ...shared, surface: { value: surface } },
      vertexShader: VERTEX,
      fragmentShader: FRAGMENT,
      transparent: true,
      side: part === PART.ring ? DoubleSide : FrontSide,
      forceSinglePass: true,
      ...more,
    });

  // It still writes depth, unlike the other two parts, and so hides the half of the ring that lies
  // behind it.
  const planet = new Mesh(
    new SphereGeometry(RADIUS, getQualityNumber(36, 48, 48), getQualityNumber(24, 32, 32)),
    // It is opaque, but drawn with the transparent objects, so that it covers the stars, which are closer to the camera.
    material(PART.ball, paintBands(), { blending: NoBlending }),
  );
  planet.rotation.z = 0.32;
  const air = new Mesh(
    new SphereGeometry(ATMOSPHERE_RADIUS, 40, 24),
    material(PART.air, null, { depthWrite: false, blending: AdditiveBlending }),
  );
  const ring = new Mesh(
    new RingGeometry(RING.inner, RING.outer, 96, 1),
    material(PART.ring, paintRing(), { depthWrite: false }),
  );
  // The ring geometry lies in the XY plane; the turn about x stops 0.42 short of laying it flat.
  // Rotation about z is applied first in the default Euler order, so update() turns the ring
  // within its own plane.
  ring.rotation.set(Math.PI / 2 - 0.42, 0.18, 0.3);

  const group = new Group().add(planet, air, ring);
  // With equal render order and equal position, three.js falls back to the order of creation. The
  // planet must stay first: drawn without blending, it would overwrite an atmosphere painted
  // before it.
  for (const part of group.children) part.renderOrder = DRAW_ORDER.planet;
  return {
    group,
    fitAspect(aspect) {
      // A 9:16 screen has an aspect of 0.56 and gets x = -30; 16:9 has 1.78 and gets -104.
      group.position.set(aspect < 0.82 ? -30 : -104, -36, -165);
      // The shader compares this with world positions to place the shadow, so it holds only while
      // the group's parents are not moved, turned or scaled.
      shared.centre.value.copy(group.position);
    },
    setPalette(palette) {
      colors.base.setHex(palette.planet);
      colors.bands.setHex(palette.bands);
      colors.air.setHex(palette.atmosphere);
    },
    update(dt) {
      // A full turn takes 2π / 0.012, about 524 seconds.
      planet.rotation.y += 0.012 * dt;
      ring.rotation.z += 0.004 * dt;
    },
  };
}

/**
 * vFacing is 1 where the surface looks straight at the camera and 0 at the outline; vSun is the
 * cosine of the angle to the sun. Normals go through the plain model matrix, which is right only
 * without uneven scaling.
 */
const VERTEX = `
uniform vec3 sun;
varying vec3 vPlace; varying vec3 vLocal; varying vec2 vUv; varying float vFacing; varying float vSun;
void main() {
  vUv = uv;
  vLocal = position;
  vec4 place = modelMatrix * vec4(position, 1.0);
  vPlace = place.xyz;
  vec3 n = normalize(mat3(modelMatrix) * normal);
  vFacing = dot(n, normalize(cameraPosition - vPlace));
  vSun = dot(n, sun);
  gl_Position = projectionMatrix * viewMatrix * place;
}`;

/** Each part compiles to its own program. Software renderers evaluate all branches of a shader for every pixel. */
const PART = { ball: 0, air: 1, ring: 2 };

// Products instead of pow(), which is slow without a graphics card.
const FRAGMENT = `
uniform vec3 base; uniform vec3 bands; uniform vec3 air; uniform vec3 sun; uniform vec3 centre; uniform sampler2D surface;
varying vec3 vPlace; varying vec3 vLocal; varying vec2 vUv; varying float vFacing; varying float vSun;

float cloudAt(vec2 at) {
  float paint = texture2D(surface, at).r;
  return paint * (paint * (paint * 0.305306011 + 0.682171111) + 0.012522878); // from sRGB to linear
}

// The planet's surface: bands of cloud, distorted by a second layer, with the atmosphere towards the edge.
vec4 ball(float facing) {
  float curl = cloudAt(vUv * vec2(3.0, 1.0)) - 0.5;
  float cloud = cloudAt(vUv + vec2(0.0, 0.014 * curl));
  vec3 color = mix(base * 0.55, bands, cloud * cloud) * 0.8;
  float day = smoothstep(-0.18, 0.9, vSun);
  float edge = 1.0 - facing;
  return vec4(color * (0.015 + 0.8 * day) + air * (edge * edge * edge * (0.04 + 0.4 * day)), 1.0);
}

// The atmosphere around the planet. It is brightest at the planet's edge and fades in both directions.
vec4 veil(float facing) {
  const float EDGE = 0.385;
  float outside = facing / EDGE;
  float inside = (1.0 - facing) / (1.0 - EDGE);
  float fade = inside * inside;
  float glow = min(outside * outside * (0.8 + 0.2 * outside), fade * fade * inside);
  return vec4(air * (glow * (0.06 + 0.44 * smoothstep(-0.35, 0.7, vSun))), 1.0);
}

// The ring, with the planet's shadow on it.
vec4 ring() {
  float across = (length(vLocal.xy) - ${RING.inner}.0) / ${RING.outer - RING.inner}.0;
  vec3 away = vPlace - centre;
  float along = dot(away, sun);
  float beside = length(away - along * sun);
  float lit = along > 0.0 ? 1.0 : smoothstep(${RADIUS - 1}.0, ${RADIUS + 2}.0, beside);
  return vec4(bands * (0.06 + 0.85 * lit), texture2D(surface, vec2(across, 0.5)).a * 0.62);
}

void main() {
  #if PART == ${PART.ball}
    gl_FragColor = ball(clamp(vFacing, 0.0, 1.0));
  #elif PART == ${PART.air}
    gl_FragColor = veil(clamp(vFacing, 0.0, 1.0));
  #else
    gl_FragColor = ring();
  #endif
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}`;

function paintBands(): Texture {
  const pen = createCanvas(1024, 512);
  const { width, height } = pen.canvas;
  // Streaks and storms draw from one sequence, so an added or removed rng() call changes
  // everything painted after it.
  const rng = paintingRandom(1337);
  for (let y = 0; y < height; y++) {
    const v = y / height;
    // The inner sine shifts the phase, which spaces the bands unevenly. The sum lies between 0.18
    // and 0.92, so only the lower clamp ever acts.
    const grey = 0.55 + 0.25 * Math.sin(38 * v + 2 * Math.sin(9 * v)) + 0.12 * Math.sin(91 * v + 1.3);
    const level = 255 * Math.min(1, Math.max(0.25, grey));
    pen.fillStyle = `rgb(${level} ${level} ${level})`;
    pen.fillRect(0, y, width, 1);
  }
  pen.globalAlpha = 0.18;
  for (let i = 0; i < 900; i++) {
    const y = rng() * height;
    pen.fillStyle = rng() > 0.5 ? "#fff" : "#404040";
    const [x, length] = [rng() * width, 40 + 220 * rng()];
    const thickness = 1 + 3 * rng();
    // Painted again one width to the left, so that a streak crossing the right edge goes on at the
    // left: one from 1000 to 1100 also covers -24 to 76. This avoids a seam where the texture
    // meets itself.
    pen.fillRect(x, y, length, thickness);
    pen.fillRect(x - width, y, length, thickness);
  }
  pen.globalAlpha = 1;
  for (let i = 0; i < 4; i++) {
    // Centres stay in the middle 40% of the height, away from the poles, where the sphere squeezes
    // the texture together.
    const [x, y, r] = [rng() * width, height * (0.3 + 0.4 * rng()), 14 + 34 * rng()];
    pen.save();
    pen.translate(x, y);
    pen.scale(1.8, 1);
    const storm = pen.createRadialGradient(0, 0, 0, 0, 0, r);
    storm.addColorStop(0, "rgb(255 255 255 / 0.85)");
    storm.addColorStop(0.6, "rgb(200 200 200 / 0.35)");
    storm.addColorStop(1, "rgb(160 160 160 / 0)");
    pen.fillStyle = storm;
    // The square's corners don't show, because the gradient's last stop is fully transparent and
    // continues beyond r.
    pen.fillRect(-r, -r, 2 * r, 2 * r);
    pen.restore();
  }
  // The shader's cloudAt() converts from sRGB itself, so a texture that is also decoded on
  // sampling would come out too dark. It reads u up to 3, so the texture has to wrap.
  return toTexture(pen, { anisotropy: 2, repeat: [1, 1], data: true });
}

/**
 * The shader uses only the alpha, read along the middle row from the inner edge (u = 0) to the
 * outer.
 */
function paintRing(): Texture {
  const pen = createCanvas(512, 8);
  for (let x = 0; x < 512; x++) {
    const u = x / 512;
    const gaps = 0.35 + 0.35 * Math.sin(60 * u) + 0.25 * Math.sin(13 * u);
    // The half sine fades both edges to nothing, and negative values become clear gaps. At x =
    // 256, gaps is 0.35 - 0.346 + 0.054, so the alpha is only about 0.06.
    pen.fillStyle = `rgb(255 255 255 / ${Math.min(1, Math.max(0, Math.sin(Math.PI * u) * gaps))})`;
    pen.fillRect(x, 0, 1, 8);
  }
  return toTexture(pen, { anisotropy: 2, fine: true });
}
