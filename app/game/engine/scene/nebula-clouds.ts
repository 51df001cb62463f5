/** Soft clouds that drift and breathe between the carrier and the painted sky. */
import { AdditiveBlending, Group, Sprite, SpriteMaterial, type Texture } from "three";
import { lightOf } from "../../core/scene/light-colour";
import { repeatableChance } from "../../core/values/random";
import { skyDust } from "./dust";
import { finishTexture, openCanvas, type Pen } from "./painting";
import { lineAt } from "./round-grid";
import type { SkyPalette } from "./sky-palettes.data";

const SPOTS = [
  { x: 40, y: -24, z: -160, size: 120 },
  { x: -10, y: -34, z: -175, size: 150 },
  { x: 95, y: -8, z: -140, size: 90 },
];

export interface NebulaClouds {
  group: Group;
  wear(palette: SkyPalette): void;
  /** Moves them to their places at `t` seconds. */
  drift(t: number): void;
}

export function createNebulaClouds(count: number): NebulaClouds {
  const group = new Group();
  const clouds = SPOTS.slice(0, count).map((spot, k) => {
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
    sprite.scale.set(spot.size, 0.62 * spot.size, 1);
    sprite.renderOrder = -5;
    group.add(sprite);
    return { sprite, spot, phase: 2.1 * k };
  });
  return {
    group,
    wear({ nebulaA, nebulaB }) {
      for (const [k, { sprite }] of clouds.entries()) sprite.material.color.copy(lightOf(k % 2 ? nebulaB : nebulaA));
    },
    drift(t) {
      for (const { sprite, spot, phase } of clouds) {
        sprite.position.set(spot.x + 9 * Math.sin(0.03 * t + phase), spot.y + 3 * Math.sin(0.021 * t + phase), spot.z);
        sprite.material.rotation = 0.18 * Math.sin(0.015 * t + phase);
        sprite.material.opacity = 0.24 + 0.1 * Math.sin(0.08 * t + phase);
      }
    },
  };
}

function paintCloud(seed: number): Texture {
  const size = 512;
  const pen = openCanvas(size, size);
  const draw = repeatableChance(seed);
  const light = (x: number, y: number, from: number, to: number, alpha: number) => {
    const gradient = pen.createRadialGradient(x, y, from, x, y, to);
    gradient.addColorStop(0, `rgb(255 255 255 / ${alpha})`);
    gradient.addColorStop(1, "rgb(255 255 255 / 0)");
    pen.fillStyle = gradient;
    pen.fillRect(0, 0, size, size);
  };
  pen.globalCompositeOperation = "lighter";
  for (let i = 0; i < 26; i++) {
    const [angle, distance] = [draw() * Math.PI * 2, 0.22 * size * draw()];
    const radius = size * (0.08 + 0.14 * draw());
    light(size / 2 + Math.cos(angle) * distance, size / 2 + 0.7 * Math.sin(angle) * distance, 0, radius, 0.16);
  }
  fray(pen, seed);
  // Nothing may reach the edge of the card.
  pen.globalCompositeOperation = "destination-in";
  light(size / 2, size / 2, 0.18 * size, 0.5 * size, 1);
  return finishTexture(pen, { anisotropy: 1 });
}

/** Lets the sky's own dust into the cloud, so that it frays. */
function fray(pen: Pen, seed: number): void {
  const { width, height } = pen.canvas;
  const dust = skyDust();
  const line = new Float32Array(dust.width + 1);
  const picture = pen.getImageData(0, 0, width, height);
  for (let y = 0, i = 3; y < height; y++) {
    lineAt(dust, 0.3 + (0.4 * y) / height, line);
    for (let x = 0; x < width; x++, i += 4) {
      const density = line[Math.floor((seed / 300 + x / (4 * width)) * dust.width) % dust.width] as number;
      picture.data[i] = (picture.data[i] as number) * density * density;
    }
  }
  pen.putImageData(picture, 0, 0);
}
