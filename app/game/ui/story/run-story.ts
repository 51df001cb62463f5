/** What the story says of a run: of each new sector, its boss, the first raider, and a carrier that is hurt. */

import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { after, ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import type { EnemyRecord } from "../../core/state/records";
import { carrierShare, isCampaignWon, presentSector, run } from "../../core/state/run";
import { storyPrefs } from "../../core/state/settings";
import {
  actOf,
  BOSS_DOWN_LINES,
  BOSS_LINES,
  type BossProfile,
  CHAPTERS,
  LEVELS,
  POOLS,
  SECTOR_LINES,
  type StoryLine,
} from "../../core/tables";
import { pickLine, SPEAKERS } from "../../core/tables/speakers";
import { playEnding } from "./ending";
import { isOn, lastSaid, say, silence, waitingLines } from "./radio";
import type { LineOptions, RadioItem } from "./radio-queue";

/** What has been told in this run. `hurtSector` is the last one in which the carrier's wounds were. */
const told = { raider: false, critical: false, hurtSector: 0 };

/** Of a sector and its boss the story speaks only in the campaign. */
const isStoryRun = () => run.mode === "";

/** A line for this sector, or for its act. */
function lineOf(lines: Readonly<Record<number, StoryLine>>, pool: "boss" | "bossDown", key: string) {
  return (isStoryRun() && lines[presentSector()]) || pickLine(POOLS[pool][actOf(presentSector())], key);
}

function tellSector(): void {
  if (isStoryRun()) say(SECTOR_LINES[presentSector()], { delay: 2400, prio: 2, ttl: 90_000, sector: presentSector() });
}

on("runStarted", () => {
  Object.assign(told, { raider: false, critical: false, hurtSector: 0 });
  if (run.mode) say(pickLine(POOLS[run.mode], "special"), { delay: 2600 });
  tellSector();
});

on("sectorStarted", () => {
  if (run.gameRunning) tellSector();
});

on("hudUpdate", () => {
  if (!isPlaying()) return;
  const share = carrierShare();
  if (share <= 0) return;
  if (share < 0.3 && !told.critical) {
    told.critical = true;
    say(pickLine(POOLS.vireonLow, "low"), { prio: 3, ttl: 8000 });
  } else if (share < 0.6 && told.hurtSector !== presentSector()) {
    told.hurtSector = presentSector();
    say(pickLine(POOLS.vireonHit, "hit"), { ttl: 10_000 });
  }
});

after("spawnEnemyShip", "story", (enemy) => {
  if (enemy?.isBoss) {
    if (isStoryRun() && presentSector() === LEVELS.length) nameLastBoss(enemy);
    say(lineOf(BOSS_LINES, "boss", "boss"), {
      delay: 3900,
      prio: 3,
      ttl: 12_000,
      isTrue: () => run.enemies.includes(enemy),
    });
  } else if (enemy && !told.raider) {
    told.raider = true;
    say(pickLine(POOLS.raider[actOf(presentSector())], "raider"), { delay: 600, ttl: 9000 });
  }
});

/** What waits at the gate bears its name in this run alone. */
function nameLastBoss(boss: EnemyRecord): void {
  const { name, color } = SPEAKERS.S;
  boss.bossProfile = { ...(boss.bossProfile as BossProfile), name };
  ops.showBossBanner(name, "", { kicker: "Final boss", color, ms: 3200 });
}

on("enemyDestroyed", ({ isBoss }, ending) => {
  if (isBoss && ending === "shot") say(lineOf(BOSS_DOWN_LINES, "bossDown", "down"), { delay: 900, prio: 3, ttl: 9000 });
});

/** Milliseconds from the end of the last sector to the first words of the ending. */
const ENDING_DELAY = 600;

wrap("gameOver", "story", (next) => (message = "") => {
  const isFinale = run.gameRunning && isStoryRun() && isCampaignWon(message);
  const isOver = next(message);
  if (!isOver) return isOver;
  silence();
  if (isFinale) setTimeout(playEnding, ENDING_DELAY);
  return isOver;
});

const EVENTS = ["vireonHit", "vireonLow", "revive", "endless", "daily"] as const;

function sayEvent(name: string): void {
  const event = EVENTS.find((known) => known === name);
  if (event) say(pickLine(POOLS[event], event), { prio: 2, ttl: 8000 });
}

declare module "../../core/services" {
  interface Services {
    virizaStory: {
      version: string;
      say(who: StoryLine[0], text: string, options?: LineOptions): void;
      /** Says a line of a pool that serves any sector, such as "revive". */
      event(name: string): void;
      /** Whether a line is on. */
      busy(): boolean;
      /** The last lines that were said, with the speaker's letter. */
      history(): string[];
      queue(): RadioItem[];
      prefs: typeof storyPrefs;
      playEnding(): void;
      chapters: typeof CHAPTERS;
      lines: Record<"SECTOR_LINES" | "BOSS_LINES" | "BOSS_DOWN_LINES", Readonly<Record<number, StoryLine>>>;
    };
  }
}

publish("virizaStory", {
  version: "1.3.17",
  say: (who, text, options) => say([who, text], options),
  event: sayEvent,
  busy: isOn,
  history: lastSaid,
  queue: waitingLines,
  prefs: storyPrefs,
  playEnding,
  chapters: CHAPTERS,
  lines: { SECTOR_LINES, BOSS_LINES, BOSS_DOWN_LINES },
});
