/** Scorch marks that explosions leave on the deck, with cracks and cooling embers. All marks are one draw call. */
import { DoubleSide, PlaneGeometry, ShaderMaterial } from "three";
import { runtimeProfile } from "../../core/browser/runtime-profile";
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { VIRIZA_PLATFORM_IMPACT_Y } from "../../core/tables/constants";
import { random } from "../../core/values/random";
import { CLOUD_NOISE, cloudUniforms } from "./cloud-noise";
import { effectsLevel } from "./effects-level";
import { InstanceBatch } from "./instance-batch";

/**
 * Together with MAX_BREACHES this sizes the instance batch, so a full set of marks and a full set
 * of breaches fit in one frame. `scorch` and `showDeckBreaches` enforce the two limits before
 * anything reaches the batch.
 */
const MAX_MARKS = 16;
const LIFE_MS = 9000;
/** On phones and in low quality. */
const SHORT_LIFE_MS = 6000;
/** Duration of the fade-out at the end. */
const FADE_MS = 2000;
/** Time until the embers are cold. */
const COOLING_MS = 3400;

interface ScorchMark {
  x: number;
  z: number;
  size: number;
  turn: number;
  bornAt: number;
  /**
   * Fixed when the mark is made, so a later change of quality leaves existing marks alone. A
   * younger mark can therefore expire before an older one.
   */
  life: number;
}

/** Oldest first. */
export const marks: ScorchMark[] = [];

const MAX_BREACHES = 8;

/** A burning hole in a damaged carrier's deck. It neither cools nor fades. */
export type DeckBreach = Pick<ScorchMark, "x" | "z" | "size" | "turn"> & { heat: number };

let breaches: readonly DeckBreach[] = [];

/** Replaces the visible breaches. */
export function showDeckBreaches(visible: readonly DeckBreach[]): void {
  // Breaches past the first eight are dropped. The list is copied but its objects are shared, so a
  // caller that changes a breach's `heat` changes its glow on the next frame.
  breaches = visible.slice(0, MAX_BREACHES);
}

/**
 * The plane's corners run from -1 to 1 and are scaled by half the size, so `size` is the full
 * width: 3 reaches 1.5 units from the centre. The plane's y becomes world z, which lays it flat.
 * `turn` also seeds the noise, so marks differ in pattern as well as in angle.
 */
const VERTEX = /* glsl */ `
  attribute vec4 place;  // x, z, size, turn
  attribute vec2 heat;   // opacity of the burn, glow of the embers
  varying vec2 vSpot;
  varying vec2 vHeat;
  varying float vSeed;

  void main() {
    vSpot = position.xy;
    vHeat = heat;
    vSeed = place.w;
    vec2 spot = mat2(cos(place.w), sin(place.w), -sin(place.w), cos(place.w)) * position.xy * place.z * 0.5;
    gl_Position = projectionMatrix * viewMatrix
      * vec4(place.x + spot.x, ${VIRIZA_PLATFORM_IMPACT_Y + 0.012}, place.y + spot.y, 1.0);
  }
`;

/**
 * The output is premultiplied: `burn` as alpha darkens the deck, while the fire is added on top as
 * light. Soot is added after tone mapping, which therefore affects only the fire.
 */
const FRAGMENT = /* glsl */ `
  varying vec2 vSpot;
  varying vec2 vHeat;
  varying float vSeed;

  ${CLOUD_NOISE}

  void main() {
    float r = length(vSpot);
    float angle = atan(vSpot.y, vSpot.x);
    float rough = cloud(vSpot * 4.0 + 9.0 + vSeed) * 0.6 + cloud(vSpot * 11.0 + vSeed) * 0.4;
    // Rays of soot reach beyond the burn.
    float rays = cloud(vec2(angle * 3.5 + 20.0, vSeed)) * 0.3;
    float burn = smoothstep(0.95, 0.35, r + rough * 0.3 - rays) * 0.88 * vHeat.x;

    // Cracks glow where the noise is close to 0.5. They glow longest in the middle of the mark.
    float crack = 1.0 - smoothstep(0.0, 0.09, abs(cloud(vSpot * 5.0 + 3.0 + vSeed) - 0.5));
    float ember = smoothstep(0.8, 0.15, r) * (crack + 0.35 * step(0.86, grain(floor(vSpot * 26.0)))) * vHeat.y;
    // Amber, because red means danger and these are harmless.
    vec3 fire = mix(vec3(0.42, 0.16, 0.04), vec3(1.0, 0.55, 0.16), ember * vHeat.y) * ember * 1.3;
    gl_FragColor = vec4(fire, 1.0);
    #include <tonemapping_fragment>
    #include <colorspace_fragment>
    gl_FragColor = vec4(gl_FragColor.rgb + vec3(0.012, 0.009, 0.008) * burn, burn);
  }
`;

/**
 * The order of the attributes sets the layout that `show` writes: four floats of `place`, then two
 * of `heat`. The polygon offset pulls the marks towards the camera in depth, because they lie
 * almost level with the deck and could flicker against it.
 */
const batch = new InstanceBatch(
  "scorch marks",
  { place: 4, heat: 2 },
  new ShaderMaterial({
    uniforms: cloudUniforms,
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    premultipliedAlpha: true,
    side: DoubleSide,
    polygonOffset: true,
    polygonOffsetFactor: -2,
  }),
  MAX_MARKS + MAX_BREACHES,
  new PlaneGeometry(2, 2),
);

on("ready", () => {
  stage.scene.add(batch.mesh);
});

/** Leaves a scorch mark on the deck. At the limit it replaces the oldest one. */
export function scorch(x: number, z: number, size = 1): void {
  if (effectsLevel() === 0) return;
  if (marks.length === MAX_MARKS) marks.shift();
  const isShortLived = runtimeProfile.isMobile || ops.getGraphicsQuality() === "low";
  marks.push({
    x,
    z,
    size: (3 + random() * 0.7) * size,
    turn: random() * Math.PI * 2,
    bornAt: clock.now(),
    life: isShortLived ? SHORT_LIFE_MS : LIFE_MS,
  });
}

on("fieldCleared", () => {
  marks.length = 0;
});

function show({ x, z, size, turn }: Omit<DeckBreach, "heat">, burn: number, glow: number): void {
  const at = batch.next();
  const { numbers } = batch;
  numbers[at] = x;
  numbers[at + 1] = z;
  numbers[at + 2] = size;
  numbers[at + 3] = turn;
  numbers[at + 4] = burn;
  numbers[at + 5] = glow;
}

// Draws breaches first, then marks, and numbers them in one sequence so that neighbours flicker
// out of step. Flicker ranges from 0.5 to 1. A mark with a life of 9000 ms has half its burn left
// at 8000, since 1000 / 2000 = 0.5, and its embers are at half heat at 1700.
on("frame", (now) => {
  if (!run.gameRunning) marks.length = 0;
  const flicker = (i: number) => 0.75 + 0.25 * Math.sin(now * 0.02 + i);
  breaches.forEach((breach, i) => {
    show(breach, 1, breach.heat * flicker(i));
  });
  let kept = 0;
  for (const mark of marks) {
    const age = now - mark.bornAt;
    if (age >= mark.life) continue;
    const glow = Math.max(0, 1 - age / COOLING_MS) * flicker(breaches.length + kept);
    // Compacts the list in place during the loop. `kept` never passes the reading position, so
    // only entries already read are overwritten, and the order stays oldest first.
    marks[kept++] = mark;
    show(mark, Math.min(1, (mark.life - age) / FADE_MS), glow);
  }
  marks.length = kept;
  batch.upload();
});
