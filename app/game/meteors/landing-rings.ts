/** A ring on the deck under every meteor shows where it will land. It grows brighter as the meteor nears. */
import { Color, DoubleSide, NormalBlending, ShaderMaterial } from "three";
import { ops } from "../core/operations";
import { run } from "../core/run";
import { QuadPool } from "./quad-pool";

/** Height over the deck. */
const HEIGHT = 0.205;
/** Height from which on a falling meteor makes its ring grow. */
const FALL = 14.5;
const WARNING = new Color(0xff7a2e);

const VERTEX = /* glsl */ `
  attribute vec4 ring;    // x, z, radius, opacity
  varying vec2 vSpot;
  varying float vOpacity;
  varying float vRadius;

  void main() {
    vSpot = position.xy * 1.25;
    vOpacity = ring.w;
    vRadius = ring.z;
    vec2 place = ring.xy + vSpot * ring.z;
    gl_Position = projectionMatrix * viewMatrix * vec4(place.x, ${HEIGHT}, place.y, 1.0);
  }
`;

const FRAGMENT = /* glsl */ `
  uniform vec3 warning;
  varying vec2 vSpot;
  varying float vOpacity;
  varying float vRadius;

  void main() {
    float r = length(vSpot);
    // The line keeps its width on the deck, but is never thinner than a pixel and a half.
    float width = max(0.035 / vRadius, fwidth(r) * 0.75);
    float off = abs(r - 1.0);
    float line = 1.0 - smoothstep(width, width + fwidth(r), off);
    float shine = 0.3 * exp(-off * off * 90.0);
    float cover = max(line, shine) * vOpacity;
    gl_FragColor = vec4(warning * cover, cover);
  }
`;

export const rings = new QuadPool(
  "landing rings",
  { ring: 4 },
  new ShaderMaterial({
    uniforms: { warning: { value: WARNING } },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    blending: NormalBlending,
    premultipliedAlpha: true,
  }),
  64,
);

/** Writes the rings of all meteors for the next draw. */
export function drawLandingRings(now: number): void {
  const base = ops.getQualityNumber(0.34, 0.46, 0.58);
  rings.begin();
  for (const meteor of run.obstacles) {
    const { x, y, z } = meteor.mesh.position;
    const height = Math.max(0, y - ops.getVirizaPlatformImpactY(meteor));
    const urgency = Math.max(0, 1 - height / FALL);
    const pulse = 0.72 + Math.sin(now * 0.011) * 0.2 + urgency * 0.35;
    const strength = base * (0.55 + urgency * 1.35 + Math.abs(Math.sin(now * 0.006)) * 0.35);
    const at = rings.next();
    rings.numbers[at] = x;
    rings.numbers[at + 1] = z;
    rings.numbers[at + 2] = Math.max(0.55, meteor.radius * 1.85) * (0.85 + urgency * 0.34 + pulse * 0.06);
    // Many fall at once: the next one to land is what one has to see.
    rings.numbers[at + 3] = Math.min(1, strength * (0.75 + urgency));
  }
  rings.show();
}
