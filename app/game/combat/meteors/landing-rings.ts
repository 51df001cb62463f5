/**
 * A ring on the deck under every meteor shows where it will land. Many fall at once, so the next one to land is told by
 * its shape, not by a colour: its line is broad and white between dark edges, and a second line closes in on it.
 */
import { Color, DoubleSide, NormalBlending, ShaderMaterial } from "three";
import { ops } from "../../core/operations";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { clamp01 } from "../../core/values/rounding";
import { QuadPool } from "../../engine/effects/quad-pool";
import { getQualityNumber } from "../../engine/scene/quality";

/** Height over the deck. */
const HEIGHT = 0.205;
/** Height from which on a falling meteor makes its ring grow. */
const FALL = 14.5;
const WARNING = new Color(0xff7a2e);

const VERTEX = /* glsl */ `
  attribute vec4 ring;    // x, z, radius, opacity
  attribute vec2 fall;    // how much it is the next to land, and how far the second line still is
  varying vec2 vSpot;
  varying float vOpacity;
  varying float vRadius;
  varying vec2 vFall;

  void main() {
    vFall = fall;
    vSpot = position.xy * (1.25 + step(0.01, fall.x));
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
  varying vec2 vFall;

  void main() {
    float r = length(vSpot);
    float next = vFall.x;
    float soft = fwidth(r);
    // The line keeps its width on the deck, but is never thinner than a pixel and a half.
    float width = max(0.022 / vRadius, soft * 0.75) * (1.0 + next);
    float off = abs(r - 1.0);
    float line = 1.0 - smoothstep(width, width + soft, off);
    // The second line sets out from twice the radius.
    float away = abs(r - 1.0 - vFall.y) + step(0.99, vFall.y);
    float closing = next * smoothstep(1.0, 0.85, vFall.y) * (1.0 - smoothstep(0.5 * width, 0.5 * width + soft, away));
    float light = max(line, closing) * vOpacity;
    // Dark edges part it from a deck that shines in the same colour.
    float edge = 0.75 * next * (1.0 - smoothstep(1.6 * width, 2.6 * width + soft, min(off, away + width)));
    vec3 color = mix(warning, vec3(1.0, 0.96, 0.88), min(1.0, 1.7 * next) * max(line, closing));
    gl_FragColor = vec4(color * light, max(light, edge));
  }
`;

export const rings = new QuadPool(
  "landing rings",
  { ring: 4, fall: 2 },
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

/** Steps in which the second line closes in, and by which others may land later and share the sign. */
const CLOSING = 150;
const TOGETHER = 20;

const heightOf = ({ mesh }: VirizaRecord, ground: number) => Math.max(0, mesh.position.y - ground);
/** A rammer that takes aim hangs still, and lands last. */
const stepsToLanding = ({ speed }: VirizaRecord, height: number) => height / Math.max(0.001, speed);

/** Writes the rings of all meteors for the next draw. */
export function drawLandingRings(now: number): void {
  const base = getQualityNumber(0.34, 0.46, 0.58);
  let first = Number.POSITIVE_INFINITY;
  for (const meteor of run.obstacles) {
    first = Math.min(first, stepsToLanding(meteor, heightOf(meteor, ops.getVirizaPlatformImpactY(meteor))));
  }
  rings.begin();
  for (const meteor of run.obstacles) {
    const { x, z } = meteor.mesh.position;
    const height = heightOf(meteor, ops.getVirizaPlatformImpactY(meteor));
    const steps = stepsToLanding(meteor, height);
    const next = clamp01(1 - (steps - first) / TOGETHER) * (0.55 + 0.45 * clamp01((CLOSING - steps) / 30));
    const urgency = Math.max(0, 1 - height / FALL);
    const pulse = 0.72 + Math.sin(now * 0.011) * 0.2 + urgency * 0.35;
    const strength = 1.25 * Math.min(0.95, base * (0.55 + urgency * 1.35 + Math.abs(Math.sin(now * 0.006)) * 0.35));
    const at = rings.next();
    rings.numbers[at] = x;
    rings.numbers[at + 1] = z;
    rings.numbers[at + 2] = Math.max(0.55, meteor.radius * 1.85) * (0.85 + urgency * 0.34 + pulse * 0.06);
    rings.numbers[at + 3] = Math.min(1, Math.min(0.8, strength) + next);
    rings.numbers[at + 4] = next;
    rings.numbers[at + 5] = clamp01(steps / CLOSING);
  }
  rings.show();
}
