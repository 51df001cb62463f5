/** Every fifth sector ends with a boss that has a name, more health and an attack of its own. */

import { speak } from "../../core/browser/spoken";
import { runNow } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { after, ops } from "../../core/operations";
import { publish } from "../../core/services";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { type BossProfile, LEVELS } from "../../core/tables";
import { SPEAKERS } from "../../core/tables/speakers";
import { updateVirizaHealthBar } from "../threats/health-bar";

interface SignatureBoss {
  /** Its own kind of attack. */
  kind: string;
  name: string;
  move: string;
  tip: string;
  color: string;
}

const SIGS: readonly SignatureBoss[] = [
  {
    kind: "swarm",
    name: "Dide Devovo",
    move: "Seeker swarm",
    tip: "Glowing mines chase you: keep moving and dash through them.",
    color: "#ffb03a",
  },
  {
    kind: "gravity",
    name: "Gravity Warden",
    move: "Gravity well",
    tip: "A well pulls you toward its burning core: fly away from it.",
    color: "#b98bff",
  },
  {
    kind: "crossbeam",
    name: "Twin Lancer",
    move: "Cross beams",
    tip: "Two beams sweep in opposite directions: find the gap or dash.",
    color: "#5ad1ff",
  },
  {
    kind: "firetrail",
    name: "Inferno Titan",
    move: "Fire trail",
    tip: "Burning pools fall in a line toward you: step aside.",
    color: "#ff6a2a",
  },
  {
    kind: "darkness",
    name: "Void Leviathan",
    move: "Blackout",
    tip: "The lights go out around your ship: watch the deck markings.",
    color: "#8c7dff",
  },
];

/** The boss with a name of a sector, counted from 1. */
export function sigFor(sector: number): SignatureBoss | undefined {
  return sector >= 5 && sector % 5 === 0 ? SIGS[(sector / 5 - 1) % SIGS.length] : undefined;
}

/** The name under which the boss of a sector fights, counted from 1. At the gate the campaign has one of its own. */
export function bossNameOf(sector: number, mode = run.mode): string {
  if (sector === LEVELS.length && mode === "") return SPEAKERS.S.name;
  return sigFor(sector)?.name ?? ops.getBossProfile(sector - 1).name;
}

/** Milliseconds from its arrival to its announcement. */
const ENTRANCE = 600;

after("spawnEnemyShip", "signature-bosses", (boss) => {
  const row = sigFor(run.levelIndex + 1);
  if (!row || !boss?.isBoss || boss.__sig) return;
  boss.__sig = row.kind;
  boss.bossProfile = { ...(boss.bossProfile as BossProfile), name: row.name };
  boss.health = boss.maxHealth = Math.ceil(1.35 * boss.maxHealth);
  updateVirizaHealthBar(boss);
  speak(row.tip, 5000);
  entering = { boss, row, at: runNow() + ENTRANCE };
});

let entering: { boss: EnemyRecord; row: SignatureBoss; at: number } | null = null;

on("runFrame", () => {
  if (!entering || runNow() < entering.at) return;
  const { boss, row } = entering;
  entering = null;
  if (!run.enemies.includes(boss)) return;
  // It has a word of its own in place of the common one.
  ops.endBanner("virizaBossPhaseBanner");
  ops.showBanner({
    id: "b2Banner",
    about: "boss",
    kicker: `Signature boss - ${row.move}`,
    title: row.name,
    text: row.tip,
    color: row.color,
    ms: 3000,
  });
});

declare module "../../core/services" {
  interface Services {
    virizaBossSignature: { version: string; list: typeof SIGS; sigFor: typeof sigFor };
  }
}

publish("virizaBossSignature", { version: "1.3.1", list: SIGS, sigFor });
