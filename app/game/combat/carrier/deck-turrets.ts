/** The turrets at the corners of the deck. They shoot the meteors that threaten the carrier, and nothing else. */
import { Vector3 } from "three";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import type { VirizaRecord } from "../../core/state/records";
import { presentSector, run } from "../../core/state/run";
import { shortTurn } from "../../core/values/rounding";
import { type DeckTurret, defenseMods, defenseRun, defenseState, MOST_TURRETS } from "./defense-run";
import { muzzleOf } from "./turret-looks";
import { fireShot, stepShots } from "./turret-shots";
import { getWarUpgradeLevel } from "./upgrades";

const DECK_Y = 0.2;
const TURRET_R = 15.6;
const ANGLES = [1, 3, 5, 7].map((eighth) => (eighth * Math.PI) / 4);
/** Within this distance it picks a meteor; it stays on it wherever that falls. */
const RANGE = 13.5;
/** It fires once it points this close to its target, in radians. */
const AIMED = 0.35;
/** The share of a turn that it makes in one step. */
const TURN = 0.2;
/** Without a target it sweeps on towards a point this far ahead, in radians. */
const SWEEP = 0.004;
const MOST_RISE = 1.1;
const RISE = 0.8;
/** A diving meteor comes before all others. */
const DIVING = 6;

const { turrets } = defenseState;

/** Puts up the turrets that belong on deck now, and takes the others down. */
export function syncTurrets(): void {
  const wanted = run.gameRunning ? Math.min(MOST_TURRETS, getWarUpgradeLevel("turret") + defenseRun.turrets) : 0;
  while (turrets.length < wanted) turrets.push(buildTurret(turrets.length));
  turrets.length = wanted;
}

function buildTurret(corner: number): DeckTurret {
  const angle = ANGLES[corner] as number;
  const foot = new Vector3(TURRET_R * Math.cos(angle), DECK_Y, TURRET_R * Math.sin(angle));
  // It looks outwards until there is something to shoot.
  const yaw = Math.atan2(foot.x, foot.z);
  return { corner, foot, yaw, pitch: 0, recoil: 0, next: runNow() + 500 + 220 * corner, target: null, fired: 0 };
}

on("runStep", () => {
  syncTurrets();
  const now = runNow();
  const level = getWarUpgradeLevel("turret");
  const interval = Math.max(300, (1150 - 110 * level) / defenseMods.rate);
  const damage = (4 + 2.4 * Math.max(1, level)) * 0.55 * (1 + 0.04 * presentSector());
  for (const turret of turrets) {
    const isAimed = aim(turret);
    if (!isAimed || !turret.target || now < turret.next) continue;
    turret.next = now + interval;
    turret.recoil = 1;
    fireShot(muzzleOf(turret), turret.target, damage);
    turret.fired++;
  }
  stepShots();
});

const isInPlay = (meteor: VirizaRecord) => meteor.health > 0 && run.obstacles.includes(meteor);

/** The lowest meteor in reach, the nearer one of two. */
function pickTarget({ foot }: DeckTurret): VirizaRecord | null {
  let picked: VirizaRecord | null = null;
  let best = Number.NEGATIVE_INFINITY;
  for (const meteor of run.obstacles) {
    const { position } = meteor.mesh;
    const distance = position.distanceTo(foot);
    if (meteor.health <= 0 || distance > RANGE) continue;
    const score = -2 * position.y - 0.3 * distance + (meteor.__mt?.phase === "charge" ? DIVING : 0);
    if (score <= best) continue;
    best = score;
    picked = meteor;
  }
  return picked;
}

const way = new Vector3();

/** Turns towards its target, or sweeps slowly without one; true when it points at it. */
function aim(turret: DeckTurret): boolean {
  if (!turret.target || !isInPlay(turret.target)) turret.target = pickTarget(turret);
  turret.recoil = Math.max(0, turret.recoil - 0.13);
  let left = SWEEP;
  let rise = 0;
  if (turret.target) {
    way.subVectors(turret.target.mesh.position, turret.foot);
    left = shortTurn(Math.atan2(way.x, way.z) - turret.yaw);
    rise = RISE * Math.min(MOST_RISE, Math.max(0, Math.atan2(way.y, Math.hypot(way.x, way.z))));
  }
  turret.yaw += TURN * left;
  turret.pitch += TURN * (rise - turret.pitch);
  return Math.abs(left) < AIMED;
}
