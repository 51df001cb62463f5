/** The turrets at the corners of the deck. They only shoot at meteors. */
import { Vector3 } from "three";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import type { VirizaRecord } from "../../core/state/records";
import { currentSector, run } from "../../core/state/run";
import { wrapAngle } from "../../core/values/math";
import { type DeckTurret, defenseMods, defenseRun, defenseState, MAX_TURRETS } from "./defense-state";
import { muzzlePosition } from "./turret-models";
import { fireShot, stepShots } from "./turret-shots";
import { getWarUpgradeLevel } from "./upgrades";

const DECK_Y = 0.2;
const TURRET_R = 15.6;
const ANGLES = [1, 3, 5, 7].map((eighth) => (eighth * Math.PI) / 4);
/** Maximum distance for picking a target. The turret then keeps the target even if it moves out of range. */
const RANGE = 13.5;
/** Maximum aiming error for firing, in radians. */
const MAX_AIM_ERROR = 0.35;
/** Share of the remaining angle that it turns per step. */
const TURN_RATE = 0.2;
/** Without a target it slowly sweeps: each step aims this many radians ahead. */
const SWEEP = 0.004;
const MAX_PITCH = 1.1;
const PITCH_FACTOR = 0.8;
/** Score bonus for diving meteors, so that they are targeted first. */
const DIVING_BONUS = 6;

const { turrets } = defenseState;

/** Adds or removes turrets to match the upgrade's level and this run's purchases. */
export function syncTurrets(): void {
  const wanted = run.gameRunning ? Math.min(MAX_TURRETS, getWarUpgradeLevel("turret") + defenseRun.turrets) : 0;
  while (turrets.length < wanted) turrets.push(buildTurret(turrets.length));
  turrets.length = wanted;
}

function buildTurret(corner: number): DeckTurret {
  const angle = ANGLES[corner] as number;
  const position = new Vector3(TURRET_R * Math.cos(angle), DECK_Y, TURRET_R * Math.sin(angle));
  const yaw = Math.atan2(position.x, position.z); // outwards
  const next = runNow() + 500 + 220 * corner;
  return { corner, position, yaw, pitch: 0, recoil: 0, next, target: null, fired: 0 };
}

on("runStep", () => {
  syncTurrets();
  const now = runNow();
  const level = getWarUpgradeLevel("turret");
  const interval = Math.max(300, (1150 - 110 * level) / defenseMods.rate);
  const damage = (4 + 2.4 * Math.max(1, level)) * 0.55 * (1 + 0.04 * currentSector());
  for (const turret of turrets) {
    const isAimed = aim(turret);
    if (!isAimed || !turret.target || now < turret.next) continue;
    turret.next = now + interval;
    turret.recoil = 1;
    fireShot(muzzlePosition(turret), turret.target, damage);
    turret.fired++;
  }
  stepShots();
});

const isInPlay = (meteor: VirizaRecord) => meteor.health > 0 && run.obstacles.includes(meteor);

/** Prefers low meteors, then near ones. */
function pickTarget(turret: DeckTurret): VirizaRecord | null {
  let picked: VirizaRecord | null = null;
  let best = Number.NEGATIVE_INFINITY;
  for (const meteor of run.obstacles) {
    const { position } = meteor.mesh;
    const distance = position.distanceTo(turret.position);
    if (meteor.health <= 0 || distance > RANGE) continue;
    const score = -2 * position.y - 0.3 * distance + (meteor.__mt?.phase === "charge" ? DIVING_BONUS : 0);
    if (score <= best) continue;
    best = score;
    picked = meteor;
  }
  return picked;
}

const toTarget = new Vector3();

/**
 * Turns the turret towards its target, or lets it sweep without one. Returns whether it is aimed well enough to fire.
 */
function aim(turret: DeckTurret): boolean {
  if (!turret.target || !isInPlay(turret.target)) turret.target = pickTarget(turret);
  turret.recoil = Math.max(0, turret.recoil - 0.13);
  let yawError = SWEEP;
  let pitch = 0;
  if (turret.target) {
    const { x, y, z } = toTarget.subVectors(turret.target.mesh.position, turret.position);
    yawError = wrapAngle(Math.atan2(x, z) - turret.yaw);
    pitch = PITCH_FACTOR * Math.min(MAX_PITCH, Math.max(0, Math.atan2(y, Math.hypot(x, z))));
  }
  turret.yaw += TURN_RATE * yawError;
  turret.pitch += TURN_RATE * (pitch - turret.pitch);
  return Math.abs(yawError) < MAX_AIM_ERROR;
}
