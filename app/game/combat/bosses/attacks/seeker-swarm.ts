/** Seeker swarm: flying mines chase the player's ship until they hit it or burn out. */
import { Vector3 } from "three";
import { SIMULATION_STEP_MS } from "../../../core/loop/frame-loop";
import type { EnemyRecord } from "../../../core/state/records";
import { stage } from "../../../core/state/stage";
import { SHIP_SEEN_HEIGHT } from "../../../core/tables/constants";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { dangerGlow } from "../../threats/danger-colour";
import { ageOf, attackClock, banner, boom, dispose, type EffectMesh, group, hurtPlayer } from "./kit";
import { type BossAttack, register } from "./registry";
import { animateSeeker, createSeeker } from "./seeker-look";

interface Seeker {
  m: EffectMesh;
  /** Velocity in units per ms. */
  v: Vector3;
  alive: boolean;
  /** When it starts to chase the ship, in ms after the start. */
  delay: number;
}

interface Swarm extends BossAttack {
  /** When the remaining mines burn out, in ms after the start. */
  dur: number;
  seekers: Seeker[];
}

const SPEED = 0.0042;
/** How fast it turns: the share by which its velocity adapts per ms. */
const TURN_RATE = 0.004;
const HIT_DISTANCE = 0.55;

const desired = new Vector3();

function startSwarm(boss: EnemyRecord): Swarm {
  const count = 3 + boss.phase;
  const seekers = Array.from({ length: count }, (_, i): Seeker => {
    const angle = (i / count) * Math.PI * 2;
    const direction = new Vector3(Math.cos(angle), 0, Math.sin(angle));
    const mine = createSeeker();
    mine.position.copy(boss.mesh.position).addScaledVector(direction, 1.4);
    mine.position.y -= 0.2;
    group.add(mine);
    return { m: mine, v: direction.multiplyScalar(0.004), alive: true, delay: 350 + 180 * i };
  });
  banner("Warning", "Seeker swarm", "#ffb03a", 1600);
  playNoiseBurst(0.25, 0.05, 900, "bandpass");
  return { kind: "swarm", boss, t0: attackClock.now, dur: 7000, seekers };
}

function stepSwarm(swarm: Swarm): boolean {
  const { boss, dur: lifeMs, seekers } = swarm;
  const age = ageOf(swarm);
  let isOver = true;
  for (const seeker of seekers) {
    if (!seeker.alive) continue;
    isOver = false;
    const { m: mine, v: velocity, delay } = seeker;
    const isHunting = age >= delay;
    if (isHunting) steer(seeker);
    mine.position.addScaledVector(velocity, SIMULATION_STEP_MS);
    mine.rotation.y = Math.atan2(velocity.x, velocity.z);
    animateSeeker(mine, attackClock.now);
    if (!isHunting) continue;
    if (mine.position.distanceTo(aimPoint()) < HIT_DISTANCE) {
      burst(seeker, 0.9);
      hurtPlayer(14 + 3 * boss.phase, "Seeker mine! Keep moving or dash through them.", boss);
    } else if (age > lifeMs) burst(seeker, 0.6);
  }
  return isOver;
}

const ship = new Vector3();

/** They aim at the height at which the ship is drawn. */
const aimPoint = () => ship.copy(stage.player.position).setY(SHIP_SEEN_HEIGHT);

function steer({ m: mine, v: velocity }: Seeker): void {
  desired.subVectors(aimPoint(), mine.position);
  desired.y /= 2;
  velocity.lerp(desired.setLength(SPEED), Math.min(1, TURN_RATE * SIMULATION_STEP_MS));
}

function burst(seeker: Seeker, size: number): void {
  seeker.alive = false;
  boom(seeker.m.position, dangerGlow(), size);
  dispose(seeker.m);
}

register<Swarm>("swarm", {
  start: startSwarm,
  step: stepSwarm,
  cleanup({ seekers }) {
    for (const { m, alive } of seekers) if (alive) dispose(m);
  },
});
