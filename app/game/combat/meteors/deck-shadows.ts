/** The shadows of falling meteors on the deck, at the spot where they will land. They get larger and darker. */
import { DoubleSide, ShaderMaterial } from "three";
import type { VirizaVisual } from "../../core/state/records";
import { run } from "../../core/state/run";
import { clamp01 } from "../../core/values/math";
import { InstanceBatch } from "../../engine/effects/instance-batch";
import { fallSpeed } from "../threats/fall-speed";
import { visibleRadius } from "./meteor-look";

const HEIGHT = 0.12;
/** A shadow starts to grow at the meteor's initial height, but at least at this height. */
const MIN_START_HEIGHT = 4;

declare module "../../core/state/records" {
  interface VirizaVisual {
    /** The height at which its shadow started to grow. */
    shadowFrom?: number;
  }
}

const VERTEX = /* glsl */ `
  attribute vec4 spot;    // x, z, width and darkness
  varying vec3 vSpot;

  void main() {
    vSpot = vec3(position.xy, spot.w);
    vec2 place = spot.xy + position.xy * spot.z * 0.5;
    gl_Position = projectionMatrix * viewMatrix * vec4(place.x, ${HEIGHT}, place.y, 1.0);
  }
`;

const FRAGMENT = /* glsl */ `
  varying vec3 vSpot;

  void main() {
    float r = length(vSpot.xy);
    float dark = r < 0.5 ? mix(1.0, 0.55, r * 2.0) : mix(0.55, 0.0, min(1.0, r * 2.0 - 1.0));
    gl_FragColor = vec4(0.0, 0.0, 0.0, dark * vSpot.z);
  }
`;

export const shadows = new InstanceBatch(
  "meteor shadows",
  { spot: 4 },
  new ShaderMaterial({
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    premultipliedAlpha: true,
    side: DoubleSide,
  }),
  64,
);

/** Updates the shadows of all meteors for the next frame. */
export function drawShadows(): void {
  for (const meteor of run.obstacles) {
    const { x, y, z } = meteor.mesh.position;
    if (y <= 0.2) continue;
    const visual = meteor.mesh.userData.virizaVisual as VirizaVisual;
    visual.shadowFrom ??= Math.max(MIN_START_HEIGHT, y);
    const near = clamp01(1 - y / visual.shadowFrom);
    const at = shadows.next();
    const { numbers } = shadows;
    numbers[at] = x + (meteor.drift / (fallSpeed(meteor) || 1)) * (y - HEIGHT);
    numbers[at + 1] = z;
    numbers[at + 2] = visibleRadius(meteor) * (1.6 + 2.2 * near);
    numbers[at + 3] = 0.12 + 0.5 * near;
  }
  shadows.upload();
}
