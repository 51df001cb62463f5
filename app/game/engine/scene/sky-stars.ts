/**
 * The stars of the painted sky, drawn as points, so that they are sharp at any resolution. They rotate with the sky.
 */
import { BufferGeometry, Color, Float32BufferAttribute, Points, ShaderMaterial, Vector3 } from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { stage } from "../../core/state/stage";
import { random, randomBetween } from "../../core/values/random";
import { getQualityNumber } from "./quality";

/**
 * All materials made by createSkyStars hold this same uniform object, so changing its value
 * recolours existing stars without touching a material. `pixel` is shared in the same way.
 */
const tint = { value: new Color() };
/** Framebuffer pixels per CSS pixel. */
const pixel = { value: 1 };

/**
 * Point size is in framebuffer pixels, hence the multiplication by `pixel`, with a floor of 2 so
 * that tiny stars don't flicker between pixels. `vSize` keeps the unclamped CSS size, which the
 * fragment shader needs for its shape.
 */
const VERTEX = /* glsl */ `
  attribute vec2 star;    // size in pixels of the page, and brightness
  uniform float pixel;
  varying float vLight;
  varying float vSize;

  void main() {
    vLight = star.y;
    vSize = star.x;
    gl_PointSize = max(2.0, star.x * pixel);
    gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
  }
`;

/**
 * The colour is written with alpha 0. With premultiplied blending the background is multiplied by
 * 1 - 0, so a star's light is added to the sky and never darkens it. `r` runs from 0 in the middle
 * to 1 at the edge of the point; multiplying it by `vSize` keeps the centre equally wide for every
 * size. Only the third kind, from 9 pixels up, is large enough for a halo.
 */
const FRAGMENT = /* glsl */ `
  uniform vec3 tint;
  varying float vLight;
  varying float vSize;

  void main() {
    vec2 at = gl_PointCoord * 2.0 - 1.0;
    float r = length(at);
    // The centre is one pixel wide, also for large stars.
    float heart = exp(-r * r * vSize * vSize * 0.7);
    float halo = vSize < 5.0 ? 0.0 : 0.16 * pow(max(0.0, 1.0 - r), 3.0);
    vec3 color = mix(tint, vec3(1.0), heart * 0.7);
    gl_FragColor = vec4(color * (heart + halo) * vLight, 0.0);
  }
`;

type Range = readonly [min: number, max: number];

/** Three kinds of stars: `few` in low quality, `many` otherwise; size in CSS pixels and brightness. */
const KINDS: readonly { few: number; many: number; size: Range; light: Range }[] = [
  { few: 700, many: 2400, size: [2, 2.6], light: [0.25, 0.7] },
  { few: 120, many: 380, size: [2.6, 3.4], light: [0.5, 0.9] },
  { few: 14, many: 40, size: [9, 16], light: [0.8, 1] },
];

export function addSkyStars(radius: number): void {
  // Does nothing without a panorama sky, so addPanoramaSky sets `stage.panoramaSky` first. As
  // children of that mesh, the stars take over its rotation.
  stage.panoramaSky?.add(createSkyStars(radius));
}

/** Creates stars in all directions that pass the filter. */
export function createSkyStars(radius: number, isFree: (direction: Vector3) => boolean = () => true): Points {
  // One vector is reused for all stars, so `isFree` must not keep a reference to it.
  const direction = new Vector3();
  const positions: number[] = [];
  const stars: number[] = [];
  for (const { few, many, size, light } of KINDS) {
    // The number is settled at creation: 700 + 120 + 14 = 834 candidates in low quality, 2820
    // otherwise.
    const count = getQualityNumber(few, many, many);
    for (let i = 0; i < count; i++) {
      // A uniformly random height gives an even spread over the sphere; a uniformly random
      // latitude would crowd the stars at the poles.
      const y = randomBetween(-1, 1);
      const angle = 2 * Math.PI * random();
      const ring = Math.sqrt(1 - y * y);
      direction.set(ring * Math.cos(angle), y, ring * Math.sin(angle));
      // A rejected star is not replaced, so a filter lowers the total.
      if (!isFree(direction)) continue;
      positions.push(radius * direction.x, radius * direction.y, radius * direction.z);
      stars.push(randomBetween(...size), randomBetween(...light));
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new Float32BufferAttribute(positions, 3));
  geometry.setAttribute("star", new Float32BufferAttribute(stars, 2));
  const material = new ShaderMaterial({
    uniforms: { tint, pixel },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    premultipliedAlpha: true,
  });
  const points = new Points(geometry, material);
  points.name = "sky stars";
  points.frustumCulled = false;
  points.renderOrder = DRAW_ORDER.stars;
  return points;
}

export function tintSkyStars(color: number): void {
  tint.value.set(color);
}

/** Adapts the point size to the current render resolution. */
export function updateSkyStarSize(): void {
  // A canvas 2160 pixels high in a window of 1080 gives 2, so a star of size 2.6 covers 5.2
  // framebuffer pixels. The minimum of 1 prevents a division by zero.
  pixel.value = stage.canvas.height / Math.max(1, window.innerHeight);
}
