/** Gravity well: a disc that turns pulls the pilot's ship toward its burning core. */
import { SIMULATION_STEP_MS } from "../../../core/loop/frame-loop";
import type { EnemyRecord } from "../../../core/state/records";
import { stage } from "../../../core/state/stage";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { getProjectileFxGeometry } from "../../../engine/effects/shared-looks";
import { type BossAttack, register } from "./kinds";
import { addCross, attackClock, banner, dispose, flatDist, G, hurtPlayer, type Mark, mark, normMat } from "./kit";
import { dangerColor, isColorblind } from "./palette";
import { whirlShape } from "./shapes";

interface GravityWell extends BossAttack {
  /** Milliseconds of the warning, and of the pull. */
  tele: number;
  dur: number;
  disc: Mark;
  core: Mark;
  center: { x: number; z: number };
  /** The core burns again from then on. */
  nextHurt: number;
}

const CORE = 1.3;
const BURNS_WITHIN = 1.4;
const PULLS_WITHIN = 6.5;
/** Units per ms at the centre. It is weaker than any ship. */
const PULL = 0.0017;

const whirl = () => getProjectileFxGeometry("gravity disc", () => whirlShape(CORE, 6));

function startWell(boss: EnemyRecord): GravityWell {
  const { x, z } = boss.mesh.position;
  const disc = mark(whirl(), normMat(0x8c5aff, 0), x, z, 0.01);
  const core = mark(G.disc(), normMat(dangerColor("zone"), 0), x, z, 0.02);
  core.scale.setScalar(CORE);
  if (isColorblind()) addCross(core, core.material);
  banner("Warning", "Gravity well", "#b98bff", 1600);
  playNoiseBurst(0.35, 0.08, 300, "lowpass");
  const center = { x, z };
  return { kind: "gravity", boss, t0: attackClock.now, tele: 1000, dur: 5200, disc, core, center, nextHurt: 0 };
}

function stepWell(well: GravityWell): boolean {
  const { t0, tele, dur, disc, core } = well;
  const t = attackClock.now - t0;
  const isOn = t > tele;
  disc.rotation.z += SIMULATION_STEP_MS * (isOn ? 0.004 : 0.001);
  disc.material.opacity = isOn ? 0.22 + 0.06 * Math.sin(0.01 * attackClock.now) : (0.1 * t) / tele;
  core.material.opacity = isOn ? 0.7 : (0.35 * t) / tele;
  if (isOn) pull(well);
  return t > tele + dur;
}

function pull(well: GravityWell): void {
  const { boss, center } = well;
  const ship = stage.player.position;
  const distance = flatDist(ship, center);
  if (distance > 0.05 && distance < PULLS_WITHIN) {
    const way = (PULL * SIMULATION_STEP_MS * (1 - distance / 7.5)) / distance;
    ship.x += (center.x - ship.x) * way;
    ship.z += (center.z - ship.z) * way;
  }
  if (distance >= BURNS_WITHIN || attackClock.now <= well.nextHurt) return;
  well.nextHurt = attackClock.now + 500;
  hurtPlayer(9 + 2 * boss.phase, "Gravity core! Fly away from the well.", boss);
}

register<GravityWell>("gravity", {
  start: startWell,
  step: stepWell,
  cleanup({ disc, core }) {
    dispose(disc);
    dispose(core);
  },
});
