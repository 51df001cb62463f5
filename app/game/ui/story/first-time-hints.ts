/** Short hints that appear when something happens for the first time. Each pilot sees each hint once. */
import { capsules } from "../../combat/threats/power-ups/capsules";
import { isMeteor } from "../../combat/threats/threats";
import { inputDevice, keyFor } from "../../core/browser/input-device";
import { isCombatActive } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { after, ops } from "../../core/operations";
import { publish, services } from "../../core/services";
import { run } from "../../core/state/run";
import { isTraining } from "../../core/state/training";
import { careerRecord } from "../../progression/pilot/lifetime-counters";
import { isPlainRecord } from "../../progression/record/plain-values";

/**
 * Merged into the existing interface, so that `readHints` can use `record.hints`. The values are
 * unknown because only their truthiness matters.
 */
declare module "../../progression/pilot/lifetime-counters" {
  interface LiveProgressRecord {
    /** 1 for each hint that the pilot has read. */
    hints?: Record<string, unknown>;
  }
}

interface Hint {
  title: string;
  /**
   * A function, so that the text names the device and key in use when the hint appears.
   */
  text(): string;
  /** If this returns false, the hint isn't shown and waits for the next occasion. */
  isTrue?(): boolean;
}

/**
 * On touch screens the first text is used as it is. Otherwise the key is inserted: if it is Space,
 * the hull hint reads "Press Space to dash out of danger."
 */
const dashText = (touch: string, keys: (key: string) => string) =>
  inputDevice() === "touch" ? touch : keys(keyFor("dash"));

const hasEnemy = (isBoss: boolean) => run.enemies.some((enemy) => enemy.isBoss === isBoss);
/**
 * Zero is excluded, so a destroyed ship gets no hint. With a maximum of 100, 34 points are low and
 * 35 are not.
 */
const isHullLow = () => run.playerHealth > 0 && run.playerHealth < LOW_HULL * ops.getMaxHealth();

/**
 * `satisfies` checks the entries but keeps their exact keys, from which `HintId` is derived. A new
 * entry here is at once a valid id.
 */
const HINTS = {
  carrier: {
    title: "Protect the Vireon",
    text: () => "Shoot meteors before they reach their glowing ring.",
    isTrue: () => !hasEnemy(true),
  },
  raider: {
    title: "Raiders shoot back",
    text: () => "Keep moving to dodge their shots.",
    isTrue: () => hasEnemy(false),
  },
  boss: {
    title: "Boss",
    text: () => "Get out of the marked zones before they strike.",
    isTrue: () => hasEnemy(true),
  },
  lowHull: {
    title: "Hull low",
    text: () => dashText("Tap Dash to escape danger.", (key) => `Press ${key} to dash out of danger.`),
    isTrue: isHullLow,
  },
  wave: {
    title: "Waves",
    text: () => "3 waves per sector. The boss comes in wave 3.",
    isTrue: () => !hasEnemy(true),
  },
  coins: {
    title: "Coins",
    text: () => "Spend them in the Hangar to upgrade your ship.",
    isTrue: () => !hasEnemy(true),
  },
  powerup: {
    title: "Power-up!",
    text: () => "Fly over the capsule to grab it.",
    isTrue: () => capsules.length > 0,
  },
  dodge: {
    title: "Perfect dodge",
    text: () =>
      dashText(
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
      /** Shows a hint as soon as nothing else is on screen, unless the pilot has already read it. */
      show(id: HintId): void;
      list: readonly string[];
    };
  }
}

const SHOWN_MS = 4500;
/** Fraction of the hull points. */
const LOW_HULL = 0.35;

/**
 * In order of arrival, each id at most once.
 */
const waiting: HintId[] = [];
let visibleHint = "";

/** The hints that the pilot has read. */
function readHints(): Record<string, unknown> {
  const record = careerRecord();
  // Anything but a plain object is replaced. The new object is stored in the record, so that what
  // callers write to it is kept there.
  if (!isPlainRecord(record.hints)) record.hints = {};
  return record.hints;
}

function show(id: HintId): void {
  // `hasOwn` rejects unknown ids and inherited names such as "toString". The other checks let
  // callers ask at every HUD update without queuing a hint twice.
  if (!Object.hasOwn(HINTS, id) || readHints()[id] || id === visibleHint || waiting.includes(id)) return;
  waiting.push(id);
}

on("runFrame", () => {
  // Returns before anything is taken from the list, so hints keep their place while something else
  // is on screen. At most one leaves the list per frame.
  if (waiting.length === 0 || !isCombatActive() || ops.isStageReserved() || ops.bannerSubject() !== null) return;
  if (services.virizaStory?.busy()) return;
  const id = waiting.shift() as HintId;
  const { title, text, isTrue = () => true } = HINTS[id] as Hint;
  // The hint has already left the list but isn't marked as read, so a later `show` can queue it
  // again.
  if (!isTrue()) return;
  visibleHint = id;
  const onEnd = (wasRead: boolean) => {
    // A new run may have cleared this and another hint taken its place. The comparison keeps a
    // late end of the old banner from clearing the newer id.
    if (visibleHint === id) visibleHint = "";
    if (wasRead) readHints()[id] = 1;
  };
  ops.showBanner({ id: "dvHint", about: "hint", title, text: text(), ms: SHOWN_MS, isTrue, onEnd });
});

after("applyCarrierDamage", "first-time-hints", (_, _amount, _message, source) => {
  if (isMeteor(source)) show("carrier");
});

// The result can be empty, and then there is no ship to explain.
after("spawnEnemyShip", "first-time-hints", (enemy) => {
  if (enemy) show(enemy.isBoss ? "boss" : "raider");
});

on("waveCleared", () => {
  if (!isTraining()) show("wave");
});

/** `run.levelCoins` at the first HUD update of this run. Null before that. */
let coinsAtStart: number | null = null;

on("runStarting", () => {
  waiting.length = 0;
  visibleHint = "";
  coinsAtStart = null;
});

on("hudUpdate", () => {
  if (!run.gameRunning) return;
  if (isHullLow()) show("lowHull");
  // Only the first update of a run sets this, and 0 is kept as well. If a run starts with 40
  // coins, the hint waits until there are more than 40.
  coinsAtStart ??= run.levelCoins;
  if (run.levelCoins > coinsAtStart && !isTraining()) show("coins");
});

publish("virizaHints", { version: "1.3.1", show, list: Object.keys(HINTS) });
