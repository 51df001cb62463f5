/** From sector 2 on, some raiders spawn as elites. They have more health, a special ability and a better reward. */

import { speak } from "../../../core/browser/speak";
import { clock } from "../../../core/loop/clock";
import { runNow } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { after, ops, wrap } from "../../../core/operations";
import { publish, services } from "../../../core/services";
import { earnCoins } from "../../../core/state/earnings";
import type { EnemyRecord } from "../../../core/state/records";
import { run, shakeCamera } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { random, randomBetween, randomOf } from "../../../core/values/random";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../../engine/effects/emitters";
import { hitStop } from "../../../engine/effects/heavy-impacts";
import { coinsFrom } from "../coin-drops";
import { updateVirizaHealthBar } from "../health-bar";
import { EliteLook } from "./elite-look";
import { AFFIX, type AffixId, type AffixRow } from "./elite-raiders.data";

declare module "../../../core/state/records" {
  interface EnemyRecord {
    /** Only elites have this. It is kept after the elite's death. */
    __elite?: EliteState;
  }
}

/**
 * An elite's state. Its times come from `runNow()`, which stops in a menu pause. It has to be a class instance: after a
 * pause the run shifts the times of plain objects, and these must not be shifted.
 */
class EliteState {
  nextSummon = runNow() + 4000;
  shield = 0;
  shieldMax = 0;
  lastHit = 0;
  /** The last hit on its shield. */
  hitAt = Number.NEGATIVE_INFINITY;

  constructor(
    readonly id: AffixId,
    readonly look: EliteLook,
  ) {}
}

const SUMMON_MS = 6000;
/** A shield recharges after this long without a hit. */
const RECHARGE_DELAY_MS = 4000;
/** The share of the shield that recharges in each step. */
const RECHARGE = 0.02;
/** The explosion of a volatile elite. */
const BLAST_RADIUS = 2.6;
const BLAST_DAMAGE = 20;

/** The chance that a raider is an elite. Sectors count from 1; `factor` is the game mode's multiplier. */
export function eliteChance(sector: number, factor = 1): number {
  return sector < 2 ? 0 : Math.min(0.6, Math.min(0.3, 0.12 + 0.01 * (sector - 2)) * factor);
}

const chance = () => eliteChance(run.levelIndex + 1, services.__eliteChanceMult || 1);

after("spawnEnemyShip", "elite-raiders", (enemy, _now, _isBoss, _role, { elite } = {}) => {
  if (!enemy || enemy.isBoss || enemy.__elite || elite === false) return;
  if (elite || random() < chance()) makeElite(enemy, elite || randomOf(AFFIX).id);
});

function makeElite(enemy: EnemyRecord, id: string): boolean {
  const affix = AFFIX.find((row) => row.id === id) as AffixRow | undefined;
  if (!affix || !enemy?.mesh || enemy.isBoss || enemy.__elite) return false;
  enemy.mesh.scale.multiplyScalar(1.25);
  enemy.radius *= 1.2;
  enemy.health = enemy.maxHealth *= affix.health;
  const elite = new EliteState(affix.id, new EliteLook(enemy, affix));
  enemy.__elite = elite;
  if (affix.id === "swift") {
    enemy.orbitSpeed *= 1.9;
    enemy.nextManeuverAt = clock.now() + 500;
  }
  if (affix.id === "shielded") elite.shield = elite.shieldMax = 0.8 * enemy.maxHealth;
  updateVirizaHealthBar(enemy);
  return true;
}

wrap("damageEnemy", "elite-raiders", (next) => (enemy, damage, color, source) => {
  const elite = enemy.__elite;
  if (!elite) return next(enemy, damage, color, source);
  elite.lastHit = runNow();
  const left = elite.shield > 0 ? damage - absorb(enemy, elite, damage) : damage;
  if (left > 0.01) next(enemy, left, color, source);
});

/** Lets the shield absorb a hit and returns how much it took. */
function absorb({ mesh: { position } }: EnemyRecord, elite: EliteState, damage: number): number {
  const taken = Math.min(elite.shield, damage);
  elite.shield -= taken;
  elite.hitAt = elite.lastHit;
  emitEnergyRing(position, 0x9fe8ff, 0.6, 0.04);
  if (elite.shield <= 0) {
    emitGlowFlash(position, 0x5ad1ff, 0.9, 14);
    emitParticles(position, 14, 0x9fe8ff, true);
  }
  return taken;
}

on("enemyDestroyed", (enemy, ending) => {
  if (!enemy.__elite) return;
  if (enemy.__elite.id === "volatile") explode(enemy);
  if (ending === "shot") reward(enemy);
});

function explode(enemy: EnemyRecord): void {
  const { position } = enemy.mesh;
  emitGlowFlash(position, 0xff6a2a, 1.6, 20);
  emitEnergyRing(position, 0xff6a2a, 1.1, 0.08);
  emitParticles(position, 30, 0xffa040, true);
  shakeCamera(0.25);
  const ship = stage.player.position;
  if (Math.hypot(position.x - ship.x, position.z - ship.z) >= BLAST_RADIUS) return;
  ops.applyPlayerDamage(BLAST_DAMAGE, "A volatile elite exploded next to you.", enemy);
}

/** The bonus coins for an elite. Sectors count from 1. */
export const eliteBonus = (sector: number) => (8 + Math.floor(sector / 2)) * 2;

function reward({ mesh }: EnemyRecord): void {
  const bonus = eliteBonus(run.levelIndex + 1);
  earnCoins(bonus);
  speak(`Elite destroyed: +${bonus} coins.`, 1400);
  coinsFrom(mesh.position, 3);
  hitStop(70, false);
}

export function stepElites(): void {
  const now = runNow();
  const list = run.enemies;
  for (const enemy of list) if (enemy.__elite) step(enemy, enemy.__elite, now);
}

function step(enemy: EnemyRecord, elite: EliteState, now: number): void {
  const isBlinking = elite.id === "volatile" && enemy.health < 0.35 * enemy.maxHealth;
  const share = elite.shield > 0.5 ? elite.shield / elite.shieldMax : 0;
  elite.look.step(now, isBlinking, share, Math.max(0, 1 - (now - elite.hitAt) / 200));
  if (elite.id === "swift") enemy.orbitAngle += enemy.orbitSpeed * 0.6;
  if (elite.id === "summoner" && now >= elite.nextSummon) summon(enemy, elite, now);
  if (now - elite.lastHit > RECHARGE_DELAY_MS) {
    elite.shield = Math.min(elite.shieldMax, elite.shield + RECHARGE * elite.shieldMax);
  }
}

function summon({ mesh: { position } }: EnemyRecord, elite: EliteState, now: number): void {
  elite.nextSummon = now + SUMMON_MS;
  const meteor = ops.spawnObstacle(clock.now());
  if (meteor) {
    meteor.mesh.position.set(position.x + randomBetween(-1, 1), 8.5, position.z + randomBetween(-1, 1));
    meteor.excludeWaveProgress = true;
  }
  emitEnergyRing(position, 0xc07bff, 0.8, 0.06);
}

declare module "../../../core/services" {
  interface Services {
    /** The game mode's multiplier for the chance of elites. */
    __eliteChanceMult: number;
    virizaElites: typeof service;
  }
}

const service = {
  version: "1.3.1",
  affixes: AFFIX,
  get live(): Set<EnemyRecord> {
    return new Set(run.enemies.filter((enemy) => enemy.__elite));
  },
  makeElite,
  chance,
  /** Spawns a raider with this affix. */
  spawn: (id: AffixId) => ops.spawnEnemyShip(clock.now(), false, "", { elite: id }),
};

publish("virizaElites", service);
