/**
 * The great attacks of bosses: when each comes, which it is, and its way from the warning to its end.
 * They run on a clock of their own, which stands whenever the simulation does.
 */
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { after } from "../../core/operations";
import { publish } from "../../core/services";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { random, randomOf } from "../../core/values/random";
import { attackState, type BossAttackState, isLiveBoss } from "./attack-state";
import { startBeam } from "./attacks/beam";
import { type AttackKind, attackKinds, type BossAttack, register } from "./attacks/kinds";
import * as kit from "./attacks/kit";
import { dangerColor, isColorblind } from "./attacks/palette";
import { startStrike } from "./attacks/strike";
import { onPhase } from "./phase-reaction";
import { dropAllShields, isAnyShieldUp, shieldActive, stepShields } from "./shield-drones";

const { attackClock, group, fades } = kit;

/** All that run; the list stays the same one. */
const attacks: BossAttack[] = [];

const kindOf = (name: string) => attackKinds.get(name) ?? (attackKinds.get("strike") as AttackKind);

/** Which attack is next: a boss's own every other time, else one that it has not just called. */
export function pickAttack(
  { __sig: own, phase }: Pick<EnemyRecord, "__sig" | "phase">,
  state: BossAttackState,
): string {
  if (own && attackKinds.has(own)) {
    state.sigTurn = !state.sigTurn;
    if (state.sigTurn) return own;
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

/** Starts an attack; one that fails leaves nothing behind. */
function launch(boss: EnemyRecord, kind: string): void {
  const before = group.children.length;
  try {
    const started = kindOf(kind).start(boss);
    attacks.push(...(Array.isArray(started) ? started : [started]));
  } catch (error) {
    for (const left of group.children.slice(before)) kit.dispose(left);
    report(error);
  }
}

function end(attack: BossAttack): void {
  const place = attacks.indexOf(attack);
  if (place < 0) return;
  attacks.splice(place, 1);
  kindOf(attack.kind).cleanup(attack);
}

function clearAll(): void {
  for (const attack of [...attacks]) end(attack);
  for (const { obj } of fades) kit.dispose(obj);
  fades.length = 0;
  dropAllShields();
}

const isIdle = () => attacks.length === 0 && fades.length === 0 && !isAnyShieldUp();

export function stepBossAttacks(): void {
  if (isIdle() && !run.enemies.some(isLiveBoss)) return;
  attackClock.now += SIMULATION_STEP_MS;
  if (group.parent !== stage.scene) stage.scene.add(group);
  for (const enemy of run.enemies) if (isLiveBoss(enemy)) lead(enemy);
  stepShields();
  for (let i = attacks.length - 1; i >= 0; i--) step(attacks[i]);
  kit.stepFades();
}

/** One step of a boss's plans. */
function lead(boss: EnemyRecord): void {
  const state = attackState(boss);
  if (boss.phase > state.phase) {
    state.phase = boss.phase;
    onPhase(boss, boss.phase);
  }
  if (attackClock.now < state.next || attacks.some((attack) => attack.boss === boss)) return;
  state.next = attackClock.now + (state.enraged ? 5200 : 8200 - 900 * boss.phase) + 1500 * random();
  state.last = pickAttack(boss, state);
  launch(boss, state.last);
}

function step(attack: BossAttack | undefined): void {
  // A hit may have ended the run, and all attacks with it.
  if (!attack) return;
  try {
    const goesOn = attack.keepAfterBoss || isLiveBoss(attack.boss);
    if (!goesOn || kindOf(attack.kind).step(attack)) end(attack);
  } catch (error) {
    end(attack);
    report(error);
  }
}

/** Nothing burns on after a run, or into the next wave. */
on("frame", () => {
  if (!run.gameRunning && !isIdle()) clearAll();
});
on("runStarted", () => {
  clearAll();
});
after("clearDangerObjects", "boss-attacks", () => {
  if (!run.enemies.some(isLiveBoss)) clearAll();
});

/** Starts an attack of the first boss at once, whatever else runs; false when there is no boss. */
function force(kind: string): boolean {
  const boss = run.enemies.find(isLiveBoss);
  if (!boss) return false;
  launch(boss, kind);
  attackState(boss).next = attackClock.now + 9000;
  return true;
}

const tools = {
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
      /** All that run; only to be read. */
      readonly attacks: readonly BossAttack[];
      /** Ends all attacks and shields at once. */
      clearAll(): void;
      shieldActive(boss: EnemyRecord): boolean;
      register: typeof register;
      /** What attacks are made of. */
      kit: typeof tools;
      force(kind: string): boolean;
      /** The attacks' clock, in ms. */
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
  kit: tools,
  force,
  get clock() {
    return attackClock.now;
  },
});
