/** Soft cloud sprites that drift and pulse between the carrier and the sky. */
import { AdditiveBlending, Group, Sprite, SpriteMaterial, type Texture } from "three";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { linearColor } from "../../core/scene/linear-colour";
import { paintingRandom } from "../../core/values/random";
import { createCanvas, type Pen, toTexture } from "./canvas-textures";
import { skyDust } from "./sky-dust";
import type { SkyPalette } from "./sky-palettes.data";
import { sampleRow } from "./sphere-grid";

/**
 * `createNebulaClouds` takes these from the front, so the order decides which clouds remain when
 * `count` is below 3.
 */
const POSITIONS = [
  { x: 40, y: -24, z: -160, size: 120 },
  { x: -10, y: -34, z: -175, size: 150 },
  { x: 95, y: -8, z: -140, size: 90 },
];

export interface NebulaClouds {
  group: Group;
  setPalette(palette: SkyPalette): void;
  /** Animates the clouds; `t` is the time in seconds. */
  update(t: number): void;
}

export function createNebulaClouds(count: number): NebulaClouds {
  const group = new Group();
  const clouds = POSITIONS.slice(0, count).map((home, k) => {
    const sprite = new Sprite(
      new SpriteMaterial({
        map: paintCloud(99 + 31 * k),
        opacity: 0.32,
        transparent: true,
        blending: AdditiveBlending,
        depthWrite: false,
        fog: false,
      }),
    );
    sprite.scale.set(home.size, 0.62 * home.size, 1);
    sprite.renderOrder = DRAW_ORDER.clouds;
    group.add(sprite);
    // The phases 0, 2.1 and 4.2 radians keep the clouds from moving and pulsing in step.
    return { sprite, home, phase: 2.1 * k };
  });
  return {
    group,
    // Clouds 0 and 2 take `nebulaA`, cloud 1 takes `nebulaB`. The painted texture is white, so
    // this tint alone gives the hue.
    setPalette({ nebulaA, nebulaB }) {
      for (const [k, { sprite }] of clouds.entries())
        sprite.material.color.copy(linearColor(k % 2 ? nebulaB : nebulaA));
    },
    update(t) {
      for (const { sprite, home, phase } of clouds) {
        // Computed from the home position and not added up, so errors can't accumulate. The first
        // cloud's x stays between 31 and 49, and one swing takes about 209 seconds.
        sprite.position.set(home.x + 9 * Math.sin(0.03 * t + phase), home.y + 3 * Math.sin(0.021 * t + phase), home.z);
        sprite.material.rotation = 0.18 * Math.sin(0.015 * t + phase);
        sprite.material.opacity = 0.24 + 0.1 * Math.sin(0.08 * t + phase);
      }
    },
  };
}

function paintCloud(seed: number): Texture {
  const size = 512;
  const pen = createCanvas(size, size);
  const rng = paintingRandom(seed);
  // Full alpha up to radius `from`, none beyond `to`. The fill covers the whole canvas because
  // "destination-in" must also clear the pixels outside the circle.
  const fillGradient = (x: number, y: number, from: number, to: number, alpha: number) => {
    const gradient = pen.createRadialGradient(x, y, from, x, y, to);
    gradient.addColorStop(0, `rgb(255 255 255 / ${alpha})`);
    gradient.addColorStop(1, "rgb(255 255 255 / 0)");
    pen.fillStyle = gradient;
    pen.fillRect(0, 0, size, size);
  };
  pen.globalCompositeOperation = "lighter";
  for (let i = 0; i < 26; i++) {
    // The order of the `rng` calls is part of the picture: swapping them changes the cloud that a
    // seed gives.
    const [angle, distance] = [rng() * Math.PI * 2, 0.22 * size * rng()];
    const radius = size * (0.08 + 0.14 * rng());
    fillGradient(size / 2 + Math.cos(angle) * distance, size / 2 + 0.7 * Math.sin(angle) * distance, 0, radius, 0.16);
  }
  applyDust(pen, seed);
  // Fade out before the edge of the sprite, which would be visible otherwise.
  pen.globalCompositeOperation = "destination-in";
  // Leaves the middle 92 pixels unchanged and reaches zero at 256, the edge of the canvas.
  fillGradient(size / 2, size / 2, 0.18 * size, 0.5 * size, 1);
  return toTexture(pen, { anisotropy: 1 });
}

/** Multiplies the cloud with the density of the sky's dust, for ragged edges. */
function applyDust(pen: Pen, seed: number): void {
  const { width, height } = pen.canvas;
  const dust = skyDust();
  const line = new Float32Array(dust.width + 1);
  const image = pen.getImageData(0, 0, width, height);
  // `i` starts at 3 and advances by 4, so it points at the alpha byte of each RGBA pixel.
  for (let y = 0, i = 3; y < height; y++) {
    sampleRow(dust, 0.3 + (0.4 * y) / height, line);
    for (let x = 0; x < width; x++, i += 4) {
      // The canvas spans a quarter of the dust's width, from an offset set by the seed: seed 99
      // covers 0.33 to 0.58. The modulo wraps at the seam.
      const density = line[Math.floor((seed / 300 + x / (4 * width)) * dust.width) % dust.width] as number;
      // Squaring deepens the contrast: a density of 0.5 leaves a quarter of the alpha.
      image.data[i] = (image.data[i] as number) * density * density;
    }
  }
  pen.putImageData(image, 0, 0);
}
