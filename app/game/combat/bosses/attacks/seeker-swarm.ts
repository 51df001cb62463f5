/** Seeker swarm: glowing mines leave the boss and chase the pilot's ship until they catch it or burn out. */
import { SphereGeometry, Vector3 } from "three";
import { SIMULATION_STEP_MS } from "../../../core/loop/frame-loop";
import type { EnemyRecord } from "../../../core/state/records";
import { stage } from "../../../core/state/stage";
import { SHIP_SEEN_HEIGHT } from "../../../core/tables/constants";
import { playNoiseBurst } from "../../../engine/audio/plain-sounds";
import { getProjectileFxGeometry } from "../../../engine/effects/shared-looks";
import { type BossAttack, register } from "./kinds";
import { addMat, attackClock, banner, boom, dispose, group, hurtPlayer, type Mark, mesh } from "./kit";

interface Seeker {
  /** The mine, with its halo as child. */
  m: Mark;
  /** Units per ms. */
  v: Vector3;
  alive: boolean;
  /** Milliseconds from the start until it gives chase. */
  delay: number;
}

interface Swarm extends BossAttack {
  dur: number;
  seekers: Seeker[];
}

const SPEED = 0.0042;
/** Share of the way to a new course that it turns in a ms. */
const TURN = 0.004;
/** Nearer than that it bursts. */
const TOUCH = 0.55;

const body = () => getProjectileFxGeometry("seeker", () => new SphereGeometry(0.28, 12, 10));
const halo = () => getProjectileFxGeometry("seeker halo", () => new SphereGeometry(0.62, 12, 10));
const wanted = new Vector3();

function startSwarm(boss: EnemyRecord): Swarm {
  const count = 3 + boss.phase;
  const seekers = Array.from({ length: count }, (_, i): Seeker => {
    const angle = (i / count) * Math.PI * 2;
    const way = new Vector3(Math.cos(angle), 0, Math.sin(angle));
    const m = mesh(body(), addMat(0xffc04a, 1));
    m.add(mesh(halo(), addMat(0xff6a1a, 0.4)));
    m.position.copy(boss.mesh.position).addScaledVector(way, 1.4);
    m.position.y -= 0.2;
    group.add(m);
    return { m, v: way.multiplyScalar(0.004), alive: true, delay: 350 + 180 * i };
  });
  banner("Warning", "Seeker swarm", "#ffb03a", 1600);
  playNoiseBurst(0.25, 0.05, 900, "bandpass");
  return { kind: "swarm", boss, t0: attackClock.now, dur: 7000, seekers };
}

function stepSwarm({ boss, t0, dur, seekers }: Swarm): boolean {
  const t = attackClock.now - t0;
  let isOver = true;
  for (const seeker of seekers) {
    if (!seeker.alive) continue;
    isOver = false;
    const { m, v, delay } = seeker;
    (m.children[0] as Mark).material.opacity = 0.25 + 0.2 * Math.sin(0.02 * attackClock.now);
    const isHunting = t >= delay;
    if (isHunting) steer(seeker);
    m.position.addScaledVector(v, SIMULATION_STEP_MS);
    if (!isHunting) continue;
    if (m.position.distanceTo(target()) < TOUCH) {
      burst(seeker, 0.9);
      hurtPlayer(14 + 3 * boss.phase, "Seeker mine! Keep moving or dash through them.", boss);
    } else if (t > dur) burst(seeker, 0.6);
  }
  return isOver;
}

const ship = new Vector3();

/** They hunt what the pilot sees, not the place under it. */
const target = () => ship.copy(stage.player.position).setY(SHIP_SEEN_HEIGHT);

function steer({ m, v }: Seeker): void {
  wanted.subVectors(target(), m.position);
  wanted.y /= 2;
  v.lerp(wanted.setLength(SPEED), Math.min(1, TURN * SIMULATION_STEP_MS));
}

function burst(seeker: Seeker, size: number): void {
  seeker.alive = false;
  boom(seeker.m.position, 0xffb03a, size);
  dispose(seeker.m);
}

register<Swarm>("swarm", {
  start: startSwarm,
  step: stepSwarm,
  cleanup({ seekers }) {
    for (const { m, alive } of seekers) if (alive) dispose(m);
  },
});
