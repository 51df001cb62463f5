/** Short hints, each shown once to a pilot: when something happens for the first time, and nobody else speaks. */
import { capsules } from "../../combat/threats/power-ups/capsules";
import { isMeteor } from "../../combat/threats/threats";
import { inputDevice, keyFor } from "../../core/browser/input-device";
import { isRunGoing } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { after, ops } from "../../core/operations";
import { publish, services } from "../../core/services";
import { run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { live } from "../../progression/pilot/lifetime-counters";
import { isPlainRecord } from "../../progression/record/plain-values";

declare module "../../progression/pilot/lifetime-counters" {
  interface LiveProgressRecord {
    /** By hint: 1 once the pilot has read it. */
    hints?: Record<string, unknown>;
  }
}

interface Hint {
  title: string;
  text(): string;
  /** Whether it still fits when its turn comes; else it waits for the next time that it happens. */
  isTrue?(): boolean;
}

const dashNow = (touch: string, keys: (key: string) => string) =>
  inputDevice() === "touch" ? touch : keys(keyFor("dash"));

const isThere = (isBoss: boolean) => run.enemies.some((enemy) => enemy.isBoss === isBoss);
const isHullLow = () => run.playerHealth > 0 && run.playerHealth < LOW_HULL * ops.getMaxHealth();

const HINTS = {
  carrier: {
    title: "Protect the Vireon",
    text: () => "Shoot meteors before they reach their glowing ring.",
    isTrue: () => !isThere(true),
  },
  raider: {
    title: "Raiders shoot back",
    text: () => "Keep moving to dodge their shots.",
    isTrue: () => isThere(false),
  },
  boss: {
    title: "Boss incoming",
    text: () => "Get out of the marked zones before they strike.",
    isTrue: () => isThere(true),
  },
  lowHull: {
    title: "Hull low",
    text: () => dashNow("Tap Dash to escape danger.", (key) => `Press ${key} to dash out of danger.`),
    isTrue: isHullLow,
  },
  wave: {
    title: "Wave cleared",
    text: () => "3 waves per sector. The boss comes in wave 3.",
    isTrue: () => !isThere(true),
  },
  coins: {
    title: "Coins",
    text: () => "Spend them in the Hangar to upgrade your ship.",
    isTrue: () => !isThere(true),
  },
  powerup: {
    title: "Power-up!",
    text: () => "Fly over the capsule to grab it.",
    isTrue: () => capsules.length > 0,
  },
  dodge: {
    title: "Perfect dodge",
    text: () =>
      dashNow(
        "Dash just before a hit: slow motion and coins.",
        (key) => `${key} just before a hit: slow motion and coins.`,
      ),
  },
} satisfies Record<string, Hint>;

type HintId = keyof typeof HINTS;

declare module "../../core/services" {
  interface Services {
    virizaHints: {
      version: string;
      /** Shows a hint as soon as there is room for it, if the pilot has never had it. */
      show(id: HintId): void;
      list: readonly string[];
    };
  }
}

const SHOWN_MS = 4500;
const LOW_HULL = 0.35;

const waiting: HintId[] = [];
/** The hint that is being told. */
let speaking = "";

/** What the pilot has been told. */
function seen(): Record<string, unknown> {
  const record = live();
  if (!isPlainRecord(record.hints)) record.hints = {};
  return record.hints;
}

function show(id: HintId): void {
  if (!Object.hasOwn(HINTS, id) || seen()[id] || id === speaking || waiting.includes(id)) return;
  waiting.push(id);
}

on("runFrame", () => {
  if (waiting.length === 0 || !isRunGoing() || ops.isStageReserved() || ops.bannerSubject() !== null) return;
  if (services.virizaStory?.busy()) return;
  const id = waiting.shift() as HintId;
  const { title, text, isTrue = () => true } = HINTS[id] as Hint;
  if (!isTrue()) return;
  speaking = id;
  const onEnd = (wasRead: boolean) => {
    if (speaking === id) speaking = "";
    if (wasRead) seen()[id] = 1;
  };
  ops.showBanner({ id: "dvHint", about: "hint", title, text: text(), ms: SHOWN_MS, isTrue, onEnd });
});

after("applyCarrierDamage", "first-time-hints", (_, _amount, _message, source) => {
  if (isMeteor(source)) show("carrier");
});

after("spawnEnemyShip", "first-time-hints", (enemy) => {
  if (enemy) show(enemy.isBoss ? "boss" : "raider");
});

on("waveCleared", () => {
  if (!isTraining()) show("wave");
});

/** What the sector had brought when the pilot was first seen in this run. */
let coinsBefore: number | null = null;

on("runStarting", () => {
  waiting.length = 0; // what the last run had no room for comes when it happens again
  speaking = "";
  coinsBefore = null;
});

on("hudUpdate", () => {
  if (!run.gameRunning) return;
  if (isHullLow()) show("lowHull");
  coinsBefore ??= run.levelCoins;
  if (run.levelCoins > coinsBefore && !isTraining()) show("coins");
});

publish("virizaHints", { version: "1.3.1", show, list: Object.keys(HINTS) });
