/** The kinds of boss attacks. Each has its own file in this folder and registers itself here. */
import type { EnemyRecord } from "../../../core/state/records";

/** A running attack. Each kind adds the fields that its `step` needs. */
export interface BossAttack {
  kind: string;
  boss: EnemyRecord;
  /** When it started, on the attack clock. `ageOf()` in kit.ts returns its age. */
  t0: number;
  /** Lets it run to its end even if its boss is gone. */
  keepAfterBoss?: boolean;
}

export interface AttackKind<T extends BossAttack = BossAttack> {
  /**
   * Every boss can use it from this sector or this phase on. Without this, only the boss that owns the attack uses it.
   */
  from?: { sector: number; phase: number };
  /** Shows the warning and returns the running attack. It may also return several, even of other kinds. */
  start(boss: EnemyRecord): T | readonly BossAttack[];
  /** Runs one simulation step. Returns true when the attack is over. */
  step(attack: T): boolean;
  /** Removes everything that the attack still shows. Called exactly once per attack. */
  cleanup(attack: T): void;
}

export const attackKinds = new Map<string, AttackKind>();

/** Adds a kind of attack, or replaces the one with the same name. */
export function register<T extends BossAttack>(kind: string, definition: AttackKind<T>): void {
  attackKinds.set(kind, definition as unknown as AttackKind);
}
