/**
 * Gravity well: a spinning vortex pulls the player's ship toward its burning core.
 *
 * A typical attack, and a good one to copy: `start` shows the warning, `step` animates it and hurts the player, and
 * `cleanup` removes what it has shown.
 */
import { SIMULATION_STEP_MS } from "../../../core/loop/frame-loop";
import type { EnemyRecord } from "../../../core/state/records";
import { isColorblind } from "../../../core/state/settings";
import { stage } from "../../../core/state/stage";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { getProjectileFxGeometry } from "../../../engine/effects/shared-materials";
import {
  addCross,
  addMarking,
  ageOf,
  attackClock,
  banner,
  dispose,
  type EffectMesh,
  flatDist,
  G,
  hurtPlayer,
  normMat,
} from "./kit";
import { dangerColor } from "./palette";
import { type BossAttack, register } from "./registry";
import { vortexShape } from "./shapes";

interface GravityWell extends BossAttack {
  /** Length of the warning, in ms. */
  tele: number;
  /** Length of the pull after it, in ms. */
  dur: number;
  disc: EffectMesh;
  core: EffectMesh;
  center: { x: number; z: number };
  /** When the core can hurt the ship again, on the attack clock. */
  nextHurt: number;
}

const CORE_RADIUS = 1.3;
const BURN_RADIUS = 1.4;
/** The core hurts the ship at most this often. */
const BURN_GAP_MS = 500;
const PULL_RADIUS = 6.5;
/** Units per ms at the centre. Every ship is fast enough to escape. */
const PULL = 0.0017;

const vortex = () => getProjectileFxGeometry("gravity disc", () => vortexShape(CORE_RADIUS, 6));

function start(boss: EnemyRecord): GravityWell {
  const { x, z } = boss.mesh.position;
  const disc = addMarking(vortex(), normMat(0x8c5aff, 0), x, z, 0.01);
  const core = addMarking(G.disc(), normMat(dangerColor("zone"), 0), x, z, 0.02);
  core.scale.setScalar(CORE_RADIUS);
  if (isColorblind()) addCross(core, core.material);
  banner("Warning", "Gravity well", "#b98bff", 1600);
  playNoiseBurst(0.35, 0.08, 300, "lowpass");
  const center = { x, z };
  return { kind: "gravity", boss, t0: attackClock.now, tele: 1000, dur: 5200, disc, core, center, nextHurt: 0 };
}

function step(well: GravityWell): boolean {
  const { tele: warningMs, dur: pullMs, disc, core } = well;
  const age = ageOf(well);
  const isPulling = age > warningMs;
  disc.rotation.z += SIMULATION_STEP_MS * (isPulling ? 0.004 : 0.001);
  disc.material.opacity = isPulling ? 0.22 + 0.06 * Math.sin(0.01 * attackClock.now) : (0.1 * age) / warningMs;
  core.material.opacity = isPulling ? 0.7 : (0.35 * age) / warningMs;
  if (isPulling) pullShip(well);
  return age > warningMs + pullMs;
}

function pullShip(well: GravityWell): void {
  const { boss, center } = well;
  const ship = stage.player.position;
  const distance = flatDist(ship, center);
  if (distance > 0.05 && distance < PULL_RADIUS) {
    const share = (PULL * SIMULATION_STEP_MS * (1 - distance / 7.5)) / distance;
    ship.x += (center.x - ship.x) * share;
    ship.z += (center.z - ship.z) * share;
  }
  if (distance >= BURN_RADIUS || attackClock.now <= well.nextHurt) return;
  well.nextHurt = attackClock.now + BURN_GAP_MS;
  hurtPlayer(9 + 2 * boss.phase, "Gravity core! Fly away from the well.", boss);
}

register<GravityWell>("gravity", {
  start,
  step,
  cleanup({ disc, core }) {
    dispose(disc);
    dispose(core);
  },
});
