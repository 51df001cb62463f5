/** The state of each boss's attacks: when the next one is due, and its shield. */
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { attackClock, type EffectMesh } from "./attacks/kit";

declare module "../../core/state/records" {
  interface EnemyRecord {
    /** Only bosses have this. */
    __b2?: BossAttackState;
    /** The kind of its signature attack, if it has one. */
    __sig?: string;
    /** The boss that this shield drone protects. */
    __shieldFor?: EnemyRecord;
  }
}

/** A new boss uses its first attack after this long. */
const FIRST_ATTACK_MS = 4500;

/**
 * All times are on the attack clock, which stops in a pause. It has to be a class instance: after a pause the run
 * shifts the times of plain objects, and these must not be shifted.
 */
export class BossAttackState {
  /** When the next attack is due. */
  next = attackClock.now + FIRST_ATTACK_MS;
  /** The kind of its last attack. */
  last = "";
  /** Whether its last attack was its signature attack. */
  sigTurn = false;
  enraged = false;
  drones: EnemyRecord[] = [];
  /** The bubble around a shielded boss. */
  shell: EffectMesh | null = null;
  /** The beams from the boss to its drones. */
  links: EffectMesh[] = [];
  shieldUntil = 0;
  /** When the shell last flashed because it blocked a hit. */
  blockAt = Number.NEGATIVE_INFINITY;
  /** When the player was last told that the boss is shielded. */
  noticeAt = Number.NEGATIVE_INFINITY;

  constructor(
    /** The last phase that `reactToPhase()` has handled. */
    public phase: number,
  ) {}
}

export function attackState(boss: EnemyRecord): BossAttackState {
  boss.__b2 ??= new BossAttackState(boss.phase);
  return boss.__b2;
}

export const isLiveBoss = (enemy: EnemyRecord) => enemy.isBoss && enemy.health > 0 && run.enemies.includes(enemy);
