/** Decides which story lines the radio says in a run, and when. Also starts the ending. */

import { comeOutOfTheDark } from "../../combat/bosses/entrance";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { after, ops, wrap } from "../../core/operations";
import { publish } from "../../core/services";
import type { EnemyRecord } from "../../core/state/records";
import { carrierIntegrityRatio, currentSector, isCampaignWon, run } from "../../core/state/run";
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
import { playEnding, prepareEnding } from "./ending";
import { isRadioBusy, queuedLines, radioHistory, say, stopRadio } from "./radio";
import type { LineOptions, RadioItem } from "./radio-queue";

/** Lines that have been said in this run. `damagedSector` is the last sector with a line about the damaged carrier. */
const said = { raider: false, critical: false, damagedSector: 0 };

/** Sectors and bosses only have their own lines in the campaign. */
const isCampaignRun = () => run.mode === "";

/** The line for this sector, or one for its act. */
function lineOf(lines: Readonly<Record<number, StoryLine>>, pool: "boss" | "bossDown", key: string) {
  return (isCampaignRun() && lines[currentSector()]) || pickLine(POOLS[pool][actOf(currentSector())], key);
}

function introduceSector(): void {
  if (!isCampaignRun()) return;
  say(SECTOR_LINES[currentSector()], { delay: 2400, prio: 2, ttl: 90_000, sector: currentSector() });
}

on("runStarted", () => {
  Object.assign(said, { raider: false, critical: false, damagedSector: 0 });
  if (run.mode) say(pickLine(POOLS[run.mode], "special"), { delay: 2600 });
  introduceSector();
});

on("sectorStarted", () => {
  if (run.gameRunning) introduceSector();
});

on("hudUpdate", () => {
  if (!isPlaying()) return;
  const integrity = carrierIntegrityRatio();
  if (integrity <= 0) return;
  if (integrity < 0.3 && !said.critical) {
    said.critical = true;
    say(pickLine(POOLS.vireonLow, "low"), { prio: 3, ttl: 8000 });
  } else if (integrity < 0.6 && said.damagedSector !== currentSector()) {
    said.damagedSector = currentSector();
    say(pickLine(POOLS.vireonHit, "hit"), { ttl: 10_000 });
  }
});

after("spawnEnemyShip", "story", (enemy) => {
  if (enemy?.isBoss) {
    if (isCampaignRun() && currentSector() === LEVELS.length && !ops.hasWeeklyBoss()) introduceFinalBoss(enemy);
    say(lineOf(BOSS_LINES, "boss", "boss"), {
      delay: 3900,
      prio: 3,
      ttl: 12_000,
      isTrue: () => run.enemies.includes(enemy),
    });
  } else if (enemy && !said.raider) {
    said.raider = true;
    say(pickLine(POOLS.raider[actOf(currentSector())], "raider"), { delay: 600, ttl: 9000 });
  }
});

/** Gives the boss of the last sector the name that it has in the story. In other modes it keeps its normal name. */
function introduceFinalBoss(boss: EnemyRecord): void {
  const { name, color } = SPEAKERS.S;
  boss.bossProfile = { ...(boss.bossProfile as BossProfile), name };
  ops.showBossBanner(name, "", { kicker: "Final boss", color, ms: 3200 });
  comeOutOfTheDark(boss);
}

on("enemyDestroyed", ({ isBoss }, ending) => {
  if (isBoss && ending === "shot") say(lineOf(BOSS_DOWN_LINES, "bossDown", "down"), { delay: 900, prio: 3, ttl: 9000 });
});

/** From the end of the last sector to the ending. */
const ENDING_DELAY_MS = 600;

wrap("gameOver", "story", (next) => (message = "") => {
  const isFinale = run.gameRunning && isCampaignRun() && isCampaignWon(message);
  const isOver = next(message);
  if (!isOver) return isOver;
  stopRadio();
  if (isFinale) {
    prepareEnding();
    setTimeout(playEnding, ENDING_DELAY_MS);
  }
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
      /** Says a random line about an event, such as "revive". */
      event(name: string): void;
      /** Whether the radio shows a line. */
      busy(): boolean;
      /** The last lines, each with the speaker's letter. */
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
  busy: isRadioBusy,
  history: radioHistory,
  queue: queuedLines,
  prefs: storyPrefs,
  playEnding,
  chapters: CHAPTERS,
  lines: { SECTOR_LINES, BOSS_LINES, BOSS_DOWN_LINES },
});
