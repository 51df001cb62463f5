/** Signature bosses: every fifth sector ends with a named boss that has more health and its own attack. */

import { speak } from "../../core/browser/speak";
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
  /** The kind of its signature attack. */
  kind: string;
  name: string;
  move: string;
  tip: string;
  color: string;
}

const SIGNATURE_BOSSES: readonly SignatureBoss[] = [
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

/** The signature boss of a sector, if it has one. Sectors count from 1. */
export function signatureBossOf(sector: number): SignatureBoss | undefined {
  return sector >= 5 && sector % 5 === 0 ? SIGNATURE_BOSSES[(sector / 5 - 1) % SIGNATURE_BOSSES.length] : undefined;
}

/**
 * The name of a sector's boss as the player sees it. Sectors count from 1. The campaign's last boss is a story
 * character.
 */
export function bossNameOf(sector: number, mode = run.mode): string {
  if (ops.hasWeeklyBoss()) return ops.getBossProfile().name;
  if (sector === LEVELS.length && mode === "") return SPEAKERS.S.name;
  return signatureBossOf(sector)?.name ?? ops.getBossProfile(sector - 1).name;
}

/** The boss's banner appears this long after it has spawned. */
const BANNER_DELAY_MS = 600;

after("spawnEnemyShip", "signature-bosses", (boss) => {
  const row = signatureBossOf(run.levelIndex + 1);
  if (!row || !boss?.isBoss || boss.__sig) return;
  boss.__sig = row.kind;
  if (!ops.hasWeeklyBoss()) boss.bossProfile = { ...(boss.bossProfile as BossProfile), name: row.name };
  boss.health = boss.maxHealth = Math.ceil(1.35 * boss.maxHealth);
  updateVirizaHealthBar(boss);
  speak(row.tip, 5000);
  pendingBanner = { boss, row, at: runNow() + BANNER_DELAY_MS };
});

let pendingBanner: { boss: EnemyRecord; row: SignatureBoss; at: number } | null = null;

on(
  "runFrame",
  () => {
    if (!pendingBanner || runNow() < pendingBanner.at) return;
    const { boss, row } = pendingBanner;
    pendingBanner = null;
    if (!run.enemies.includes(boss)) return;
    // Replaces the banners that every boss has.
    for (const id of ["virizaBossPhaseBanner", "virizaBossScan"]) ops.endBanner(id);
    ops.showBanner({
      id: "b2Banner",
      about: "boss",
      kicker: `Signature boss - ${row.move}`,
      title: boss.bossProfile?.name ?? row.name,
      text: row.tip,
      color: row.color,
      ms: 3000,
    });
  },
  { order: "last" },
);

declare module "../../core/services" {
  interface Services {
    virizaBossSignature: { version: string; list: typeof SIGNATURE_BOSSES; sigFor: typeof signatureBossOf };
  }
}

publish("virizaBossSignature", { version: "1.3.1", list: SIGNATURE_BOSSES, sigFor: signatureBossOf });
