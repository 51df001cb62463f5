/**
 * A ring on the deck under each meteor shows where it will land. It is faint until it matters: in its last moments, and
 * earlier if the player's ship is in it, it takes the colour of danger. The ring of the next meteor to land has a broad
 * line with a white core and dark edges, and a second line that closes in on it. That makes it recognizable by its shape
 * and not only by its colour.
 */
import { Color, DoubleSide, NormalBlending, ShaderMaterial } from "three";
import { getHero } from "../../core/state/lookups";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { clamp01, lerp } from "../../core/values/math";
import { InstanceBatch } from "../../engine/effects/instance-batch";
import { getQualityNumber } from "../../engine/scene/quality";
import { dangerGlow } from "../threats/danger-colour";
import { fallSpeed } from "../threats/fall-speed";
import { getVirizaPlatformImpactY } from "../threats/impact-height";

/** Height above the deck. */
const HEIGHT = 0.205;
/** The ring of a meteor starts to grow at this height. */
const START_HEIGHT = 14.5;
const WARNING = new Color(0xff7a2e);
const urgent = { value: new Color() };
/** The share of its opacity that a ring has while it doesn't matter yet. */
const FAINT = 0.34;

const VERTEX = /* glsl */ `
  attribute vec4 ring;    // x, z, radius, opacity
  attribute vec3 fall;    // from 0 to 1: next to land, distance of the second line, importance
  varying vec2 vSpot;
  varying float vOpacity;
  varying float vRadius;
  varying vec3 vFall;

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
  uniform vec3 urgent;
  varying vec2 vSpot;
  varying float vOpacity;
  varying float vRadius;
  varying vec3 vFall;

  void main() {
    float r = length(vSpot);
    float next = vFall.x;
    float soft = fwidth(r);
    // The line keeps its width on the deck, but is never thinner than a pixel and a half.
    float width = max(0.022 / vRadius, soft * 0.75) * (1.0 + next);
    float off = abs(r - 1.0);
    float line = 1.0 - smoothstep(width, width + soft, off);
    // The second line starts at twice the radius.
    float away = abs(r - 1.0 - vFall.y) + step(0.99, vFall.y);
    float closing = next * smoothstep(1.0, 0.85, vFall.y) * (1.0 - smoothstep(0.5 * width, 0.5 * width + soft, away));
    float light = max(line, closing) * vOpacity;
    // Dark edges separate it from a deck that glows in the same colour.
    float edge = 0.75 * next * (1.0 - smoothstep(1.6 * width, 2.6 * width + soft, min(off, away + width)));
    // A white core, so that danger is visible without seeing its colour.
    float core = max(next, 0.55 * vFall.z) * (1.0 - smoothstep(0.3 * width, 0.55 * width + soft, off));
    vec3 color = mix(mix(warning, urgent, vFall.z), vec3(1.0, 0.96, 0.92), core);
    gl_FragColor = vec4(color * light, max(light, edge));
  }
`;

export const rings = new InstanceBatch(
  "landing rings",
  { ring: 4, fall: 3 },
  new ShaderMaterial({
    uniforms: { warning: { value: WARNING }, urgent },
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

/** The second line takes this many steps to close in. */
const CLOSING_STEPS = 150;
/** Meteors that land within this many steps after the first one look like it. */
const TOGETHER_STEPS = 20;
/** A ring matters for its last steps, and for longer if the player's ship is in it. */
const LAST_STEPS = 45;
const LAST_STEPS_AT_SHIP = 110;
/** It takes this many steps to light up. */
const LIGHT_UP_STEPS = 15;

const heightOf = ({ mesh }: VirizaRecord, ground: number) => Math.max(0, mesh.position.y - ground);
/** A rammer stands still while it takes aim, so it counts as the last one. */
const stepsToLanding = (meteor: VirizaRecord, height: number) => height / Math.max(0.001, fallSpeed(meteor));

/** Updates the rings of all meteors for the next frame. */
export function drawLandingRings(now: number): void {
  const base = getQualityNumber(0.34, 0.46, 0.58);
  urgent.value.set(dangerGlow()).convertLinearToSRGB();
  const ship = stage.player.position;
  let first = Number.POSITIVE_INFINITY;
  for (const meteor of run.obstacles) {
    first = Math.min(first, stepsToLanding(meteor, heightOf(meteor, getVirizaPlatformImpactY(meteor))));
  }
  for (const meteor of run.obstacles) {
    const { x, z } = meteor.mesh.position;
    const height = heightOf(meteor, getVirizaPlatformImpactY(meteor));
    const steps = stepsToLanding(meteor, height);
    const next = clamp01(1 - (steps - first) / TOGETHER_STEPS) * (0.55 + 0.45 * clamp01((CLOSING_STEPS - steps) / 30));
    const urgency = Math.max(0, 1 - height / START_HEIGHT);
    const pulse = 0.72 + Math.sin(now * 0.011) * 0.2 + urgency * 0.35;
    const strength = 1.25 * Math.min(0.95, base * (0.55 + urgency * 1.35 + Math.abs(Math.sin(now * 0.006)) * 0.35));
    const radius = Math.max(0.55, meteor.radius * 1.85) * (0.85 + urgency * 0.34 + pulse * 0.06);
    const isAtShip = Math.hypot(x - ship.x, z - ship.z) < radius + getHero().radius;
    const matters = Math.max(next, clamp01(((isAtShip ? LAST_STEPS_AT_SHIP : LAST_STEPS) - steps) / LIGHT_UP_STEPS));
    const at = rings.next();
    rings.numbers[at] = x;
    rings.numbers[at + 1] = z;
    rings.numbers[at + 2] = radius;
    rings.numbers[at + 3] = Math.min(1, Math.min(0.8, strength) * lerp(FAINT, 1, matters) + next);
    rings.numbers[at + 4] = next;
    rings.numbers[at + 5] = clamp01(steps / CLOSING_STEPS);
    rings.numbers[at + 6] = matters;
  }
  rings.upload();
}
