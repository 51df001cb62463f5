/**
 * Runs the attacks of bosses: decides when each boss attacks and how, and steps the running attacks. The attacks
 * themselves are in `attacks/`.
 */
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { after } from "../../core/operations";
import { publish } from "../../core/services";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { isColorblind } from "../../core/state/settings";
import { stage } from "../../core/state/stage";
import { random, randomOf } from "../../core/values/random";
import { drawInBatch } from "../../engine/effects/shot-batch";
import { attackState, type BossAttackState, isLiveBoss } from "./attack-state";
import { startBeam } from "./attacks/beam";
import * as kit from "./attacks/kit";
import { dangerColor } from "./attacks/palette";
import { type AttackKind, attackKinds, type BossAttack, register } from "./attacks/registry";
import { startStrike } from "./attacks/strike";
import { reactToPhase } from "./phase-reaction";
import { dropAllShields, isAnyShieldUp, shieldActive, stepShields } from "./shield-drones";

const { attackClock, group, fades } = kit;

/** The running attacks. This array is published, so it must never be replaced. */
const attacks: BossAttack[] = [];

const kindOf = (name: string) => attackKinds.get(name) ?? (attackKinds.get("strike") as AttackKind);

/**
 * Picks the next attack: every other time the boss's signature attack, otherwise a random one, but not the last one
 * again.
 */
export function pickAttack(
  { __sig: signature, phase }: Pick<EnemyRecord, "__sig" | "phase">,
  state: BossAttackState,
): string {
  if (signature && attackKinds.has(signature)) {
    state.sigTurn = !state.sigTurn;
    if (state.sigTurn) return signature;
  }
  const sector = run.levelIndex + 1;
  const kinds = [...attackKinds]
    .filter(([, { from }]) => from && (sector >= from.sector || phase >= from.phase))
    .map(([kind]) => kind);
  return randomOf(kinds.length > 1 ? kinds.filter((kind) => kind !== state.last) : kinds);
}

let hasReported = false;

function report(error: unknown): void {
  if (!hasReported) console.error("A boss's attack failed:", error);
  hasReported = true;
}

/** Starts an attack. If that fails, removes everything that it has already added to the scene. */
function startAttack(boss: EnemyRecord, kind: string): void {
  const before = group.children.length;
  try {
    const started = kindOf(kind).start(boss);
    attacks.push(...(Array.isArray(started) ? started : [started]));
  } catch (error) {
    for (const leftover of group.children.slice(before)) kit.dispose(leftover);
    report(error);
  }
}

function endAttack(attack: BossAttack): void {
  const place = attacks.indexOf(attack);
  if (place < 0) return;
  attacks.splice(place, 1);
  kindOf(attack.kind).cleanup(attack);
}

function clearAll(): void {
  for (const attack of [...attacks]) endAttack(attack);
  for (const { object } of fades) kit.dispose(object);
  fades.length = 0;
  dropAllShields();
}

const isIdle = () => attacks.length === 0 && fades.length === 0 && !isAnyShieldUp();

export function stepBossAttacks(): void {
  if (isIdle() && !run.enemies.some(isLiveBoss)) return;
  attackClock.now += SIMULATION_STEP_MS;
  if (group.parent !== stage.scene) {
    stage.scene.add(group);
    drawInBatch(group);
  }
  for (const enemy of run.enemies) if (isLiveBoss(enemy)) updateBoss(enemy);
  stepShields();
  for (let i = attacks.length - 1; i >= 0; i--) stepAttack(attacks[i]);
  kit.stepFades();
}

/** Reacts to a new phase, and starts the boss's next attack when it is due. */
function updateBoss(boss: EnemyRecord): void {
  const state = attackState(boss);
  if (boss.phase > state.phase) {
    state.phase = boss.phase;
    reactToPhase(boss, boss.phase);
  }
  if (attackClock.now < state.next || attacks.some((attack) => attack.boss === boss)) return;
  state.next = attackClock.now + (state.enraged ? 5200 : 8200 - 900 * boss.phase) + 1500 * random();
  state.last = pickAttack(boss, state);
  startAttack(boss, state.last);
}

function stepAttack(attack: BossAttack | undefined): void {
  // A hit may have ended the run, which removes all attacks.
  if (!attack) return;
  try {
    const mayContinue = attack.keepAfterBoss || isLiveBoss(attack.boss);
    if (!mayContinue || kindOf(attack.kind).step(attack)) endAttack(attack);
  } catch (error) {
    endAttack(attack);
    report(error);
  }
}

// No attack outlives its run or its wave.
on("frame", () => {
  if (!run.gameRunning && !isIdle()) clearAll();
});
on("runStarted", clearAll);
after("clearDangerObjects", "boss-attacks", () => {
  if (!run.enemies.some(isLiveBoss)) clearAll();
});

/** Starts an attack of the first boss right away, for the console. Returns false without a boss. */
function force(kind: string): boolean {
  const boss = run.enemies.find(isLiveBoss);
  if (!boss) return false;
  startAttack(boss, kind);
  attackState(boss).next = attackClock.now + 9000;
  return true;
}

/** The kit as it is published, for attacks that are added from outside. */
const publicKit = {
  group,
  G: kit.G,
  addMat: kit.addMat,
  normMat: kit.normMat,
  C: dangerColor,
  get CB() {
    return isColorblind();
  },
  mesh: kit.mesh,
  flat: kit.flat,
  addCross: kit.addCross,
  dispose: kit.dispose,
  fade: kit.fade,
  boom: kit.boom,
  hurtPlayer: kit.hurtPlayer,
  flatDist: kit.flatDist,
  bosses: () => run.enemies.filter(isLiveBoss),
  banner: kit.banner,
  DECK_Y: kit.DECK_Y,
  startStrike,
  startBeam,
  get clock() {
    return attackClock.now;
  },
};

declare module "../../core/services" {
  interface Services {
    virizaBossV2: {
      version: string;
      /** The running attacks. Read only. */
      readonly attacks: readonly BossAttack[];
      /** Ends all attacks and shields at once. */
      clearAll(): void;
      shieldActive(boss: EnemyRecord): boolean;
      register: typeof register;
      kit: typeof publicKit;
      force(kind: string): boolean;
      /** The attack clock, in ms. */
      readonly clock: number;
    };
  }
}

publish("virizaBossV2", {
  version: "1.3.1",
  attacks,
  clearAll,
  shieldActive,
  register,
  kit: publicKit,
  force,
  get clock() {
    return attackClock.now;
  },
});
