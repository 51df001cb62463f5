/** The kinds of great attacks that a boss calls. Each lies in a file of its own and adds itself here. */
import type { EnemyRecord } from "../../../core/state/records";

/** A running attack. Each kind adds what its own steps need. */
export interface BossAttack {
  kind: string;
  boss: EnemyRecord;
  /** The attacks' clock at its start. */
  t0: number;
  /** It runs to its end even when its boss is gone. */
  keepAfterBoss?: boolean;
}

export interface AttackKind<T extends BossAttack = BossAttack> {
  /** Every boss calls it from this sector or this phase on. Without it, only the boss whose own it is does. */
  from?: { sector: number; phase: number };
  /** Builds what the attack shows, with its warning, and gives what runs from then on: also several, of any kind. */
  start(boss: EnemyRecord): T | readonly BossAttack[];
  /** One simulation step; true when the attack is over. */
  step(attack: T): boolean;
  /** Takes away all that it still shows; once for each attack. */
  cleanup(attack: T): void;
}

export const attackKinds = new Map<string, AttackKind>();

/** Adds a kind of attack, or puts another in its place. */
export function register<T extends BossAttack>(kind: string, definition: AttackKind<T>): void {
  attackKinds.set(kind, definition as unknown as AttackKind);
}
