/** From sector 2 on, some meteors have a special kind: shielded, rammer, cluster, magnetic or mender. */

import { clock } from "../../../core/loop/clock";
import { runNow } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { after, ops } from "../../../core/operations";
import { publish, services } from "../../../core/services";
import type { CombatTarget, VirizaRecord } from "../../../core/state/records";
import { run } from "../../../core/state/run";
import { roundUp } from "../../../core/values/math";
import { random, randomByWeight } from "../../../core/values/random";
import { revealVirizaHealthBar } from "../../threats/health-bar";
import { paintMeteor } from "../meteor-look";
import { Cluster } from "./cluster";
import { showIntro } from "./intro-banner";
import { type KindId, METEOR_KINDS } from "./kinds.data";
import { Magnetic } from "./magnetic";
import { Mender } from "./mender";
import { Rammer } from "./rammer";
import { Shielded } from "./shielded";

const CLASSES = { shielded: Shielded, rammer: Rammer, cluster: Cluster, magnetic: Magnetic, mender: Mender };

declare module "../../../core/services" {
  interface Services {
    /** Set by game modes: all kinds can spawn from the first sector on. */
    __virizaTypeUnlockAll: boolean;
    /** Set by game modes: a multiplier for the chance of kinds. */
    __virizaTypeChanceMult: number;
    /** A target's health including its shield. */
    __virizaEffectiveHealth: (target: CombatTarget) => number;
    /** Added to a target's score, depending on its kind. */
    __virizaTypePriority: (target: CombatTarget) => number;
    virizaTypesV2: typeof service;
  }
}

/** The chance that a meteor has a kind. Sectors count from 1. */
function chanceFor(sector: number): number {
  const factor = services.__virizaTypeChanceMult || 1;
  const base = 0.07 + 0.012 * Math.max(0, sector - 2);
  if (services.__virizaTypeUnlockAll) return Math.min(0.4, base * factor);
  return sector < 2 ? 0 : Math.min(0.4, Math.min(0.2, base) * factor);
}

const availableKinds = (sector: number) =>
  METEOR_KINDS.filter(({ from }) => services.__virizaTypeUnlockAll || from <= sector);

/** Elite raiders are preferred over other raiders. */
const ELITE_PRIORITY = 120;

after("spawnObstacle", "meteor-kinds", (meteor, _now, { kind } = {}) => {
  if (!meteor || meteor.isBoss || meteor.__mt || kind === false) return;
  if (kind) {
    apply(meteor, kind);
    return;
  }
  const sector = ops.getMeteorSector().levelIndex + 1;
  if (meteor.specialVirizaType || run.tutorialMode || random() >= chanceFor(sector)) return;
  const available = availableKinds(sector);
  if (available.length > 0) apply(meteor, randomByWeight(available).id);
});

/**
 * Gives a meteor a kind. Returns false if that isn't possible. `keepHealth` keeps its health and speed, for meteors
 * whose values come from a teammate.
 */
function apply(meteor: VirizaRecord, id: string, { keepHealth = false } = {}): boolean {
  const row = METEOR_KINDS.find((known) => known.id === id);
  if (!row || !meteor?.mesh || meteor.__mt || meteor.isBoss) return false;
  meteor.badge?.removeFromParent();
  meteor.badge = undefined;
  meteor.specialVirizaType = row.id;
  meteor.specialVirizaProfile = row;
  if (!keepHealth) {
    meteor.health = meteor.maxHealth = Math.max(1, roundUp((meteor.maxHealth || meteor.health || 1) * row.hp));
    meteor.speed *= row.speed;
  }
  meteor.mesh.scale.multiplyScalar(row.scale);
  meteor.radius *= row.scale;
  paintMeteor(meteor, row.color, { color: row.color, ...row.rock });
  meteor.__mt = new CLASSES[row.id](meteor, row);
  revealVirizaHealthBar(meteor, 1500);
  showIntro(row);
  return true;
}

export function stepMeteorKinds(): void {
  const now = runNow();
  for (const { __mt: kind } of run.obstacles) kind?.step(now);
}

on("meteorDestroyed", (meteor, ending) => {
  if (ending === "shot") meteor.__mt?.onShotDown();
});

const kindOf = (target: CombatTarget) => (target.type === "viriza" ? target.__mt : undefined);

publish("__virizaEffectiveHealth", (target) => {
  const health = Math.max(0, Number(target.health) || 0);
  const kind = kindOf(target);
  return kind instanceof Shielded ? health + 10_000 * kind.shield : health;
});

publish("__virizaTypePriority", (target) => {
  if (target.type === undefined) return target.__elite ? ELITE_PRIORITY : 0;
  return kindOf(target)?.priority(runNow()) ?? 0;
});

/** Spawns a meteor of this kind. */
export const spawnKind = (id: KindId) => ops.spawnObstacle(clock.now(), { kind: id });

const service = {
  version: "1.3.1",
  types: METEOR_KINDS,
  apply,
  chanceFor,
  /** All falling meteors that have a kind. */
  get live(): Set<VirizaRecord> {
    return new Set(run.obstacles.filter((meteor) => meteor.__mt));
  },
  unlocked: (sector: number) => availableKinds(sector).map(({ id }) => id),
  spawn: spawnKind,
};

publish("virizaTypesV2", service);
