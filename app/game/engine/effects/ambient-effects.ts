/** Small ambient effects during a run: engine trail, smoke from a damaged carrier, raider glints and the aim tracer. */
import { Vector3 } from "three";
import { isCombatActive } from "../../core/loop/run-clock";
import { define } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { getHero } from "../../core/state/lookups";
import { carrierIntegrityRatio, carrierState, run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { ARENA_RADIUS } from "../../core/tables/constants";
import { random, randomBetween } from "../../core/values/random";
import { effectsLevel } from "./effects-level";
import { everyNth } from "./emitters";
import type { PuffRequest } from "./particle-pool";
import { emitPuff } from "./particles";
import { emitShard, emitSoftGlow } from "./shards";
import { showEngineGlow } from "./ship-trail";

declare module "../../core/operations" {
  interface Operations {
    /** Emits the ambient effects: trail, smoke, glints, tracer. */
    updateVisualPolishFX(now: number): void;
  }
}

/** Frame time at which each effect was last emitted. */
const shownAt = { smoke: 0, glint: 0, tracer: 0 };
/** Emit on every nth call: every call at full effects, every second one at "fewer", none at "minimal". */
const interval = () => [0, 2, 1][effectsLevel()] as number;
/**
 * Trail and tracer have a turn function each, so asking for one effect's turn is separate from
 * asking for the other's.
 */
const trailTurn = everyNth();
const tracerTurn = everyNth();

// Both turn functions get the interval anew on every call, so a changed effects level applies from
// the next frame. Smoke and glints don't depend on turns here and are limited only by their own
// times in `shownAt`.
define("updateVisualPolishFX", (now) => {
  if (!stage.scene || !isCombatActive()) return;
  if (trailTurn(interval())) showEngineGlow(now);
  showCarrierSmoke(now);
  showRaiderGlint(now);
  if (tracerTurn(interval())) showAimTracer(now);
});

/**
 * One request serves every puff. Position, drift, size, growth, opacity and colour are overwritten
 * before each emit, while `y` and `life` keep these values.
 */
const smoke: PuffRequest = { x: 0, y: 0.18, z: 0, life: 72 };

/**
 * Everything scales with the lost share of integrity. At 0.4 integrity, severity is 0.6: the size
 * is multiplied by 1.6, growth is 0.0348, opacity 0.328, and the colour is the brown one.
 */
function showCarrierSmoke(now: number): void {
  const integrity = carrierIntegrityRatio();
  if (integrity >= 0.82 || now - shownAt.smoke < (carrierState() === "critical" ? 180 : 360)) return;
  shownAt.smoke = now;
  const severity = 1 - integrity;
  const heading = random() * Math.PI * 2;
  const distance = randomBetween(2, ARENA_RADIUS * 0.72);
  const x = Math.cos(heading) * distance;
  const z = Math.sin(heading) * distance;
  smoke.x = x;
  smoke.z = z;
  smoke.vx = randomBetween(-0.006, 0.006);
  smoke.vy = randomBetween(0.018, 0.045);
  smoke.vz = randomBetween(-0.006, 0.006);
  smoke.size = randomBetween(0.12, 0.25) * (1 + severity);
  smoke.growth = 0.024 + severity * 0.018;
  smoke.opacity = 0.22 + severity * 0.18;
  smoke.color = severity > 0.55 ? 0x3a2218 : 0x28313a;
  emitPuff(smoke);
  // Embers need an integrity below 0.42, and even then only about 55% of the puffs get them.
  if (severity <= 0.58 || random() >= 0.55) return;
  emitSoftGlow(x, 0.28, z, 0xff5a1f, 0.48, 24, 0, 0.01, 0);
  emitShard(x, 0.32, z, 0xffd166, 0.26, 18, randomBetween(-0.025, 0.025), 0.065, randomBetween(-0.025, 0.025));
}

/**
 * One glint goes to the first enemy in the list that is visible and has health left.
 */
function showRaiderGlint(now: number): void {
  if (run.enemies.length === 0 || now - shownAt.glint < 640) return;
  // Set before the search, so if no enemy qualifies, the next search still waits the full 640.
  shownAt.glint = now;
  for (const { mesh, health, isBoss, color } of run.enemies) {
    if (!mesh?.visible || health <= 0) continue;
    const { x, y, z } = mesh.position;
    if (isBoss) emitSoftGlow(x, y + 0.75, z, 0xff4d2e, 0.85, 34, 0, 0.006, 0);
    else emitSoftGlow(x, y + 0.42, z, color || 0xffd166, 0.42, 22, 0, 0.006, 0);
    return;
  }
}

const tracer: PuffRequest = {
  x: 0,
  y: 0,
  z: 0,
  vy: 0.002,
  shape: "box",
  additive: true,
  sx: 0.018,
  sy: 0.018,
  growth: 0.002,
  life: 12,
  opacity: 0.26,
};
const toTarget = new Vector3();

/** A thin line from the ship to the locked target. */
function showAimTracer(now: number): void {
  const target = run.lockedCombatTarget?.mesh;
  if (!target || now - shownAt.tracer < 180) return;
  shownAt.tracer = now;
  const from = visibleShipPosition();
  // The full offset is needed for the midpoint and the length, so it may be normalized only after
  // both are taken.
  toTarget.subVectors(target.position, from);
  tracer.x = from.x + toTarget.x / 2;
  tracer.y = from.y + toTarget.y / 2;
  tracer.z = from.z + toTarget.z / 2;
  tracer.sz = Math.max(0.4, toTarget.length());
  toTarget.normalize();
  // Turns the box's z axis towards the target, with the y rotation applied before the x rotation.
  // A target straight along +x gives `rx` 0 and `ry` a quarter turn.
  tracer.rx = Math.atan2(-toTarget.y, toTarget.z);
  tracer.ry = Math.asin(toTarget.x);
  tracer.color = getHero().accent || 0x49f5ff;
  emitPuff(tracer);
}
