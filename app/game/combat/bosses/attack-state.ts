/** How a boss stands with its great attacks: when the next one comes, and what shields it. */
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { attackClock, type Mark } from "./attacks/kit";

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** A boss's great attacks; raiders have none. */
    __b2?: BossAttackState;
    /** The attack that belongs to this boss alone. */
    __sig?: string;
    /** The boss that this raider shields. */
    __shieldFor?: EnemyRecord;
  }
}

/** Milliseconds until a new boss calls its first attack. */
const FIRST_ATTACK = 4500;

/** Its times are on the attacks' clock, which stands in a pause. A class of its own, so that a pause doesn't move them as well. */
export class BossAttackState {
  next = attackClock.now + FIRST_ATTACK;
  /** Kind of the last attack. */
  last = "";
  /** Its own attack had its turn last time. */
  sigTurn = false;
  enraged = false;
  drones: EnemyRecord[] = [];
  shell: Mark | null = null;
  /** One for each drone. */
  links: Mark[] = [];
  shieldUntil = 0;
  /** When a blocked hit last lit up the shell. */
  blockAt = Number.NEGATIVE_INFINITY;
  noticeAt = Number.NEGATIVE_INFINITY;

  constructor(
    /** The last phase that was answered. */
    public phase: number,
  ) {}
}

export function attackState(boss: EnemyRecord): BossAttackState {
  boss.__b2 ??= new BossAttackState(boss.phase);
  return boss.__b2;
}

export const isLiveBoss = (enemy: EnemyRecord) => enemy.isBoss && enemy.health > 0 && run.enemies.includes(enemy);
