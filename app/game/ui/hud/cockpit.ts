/**
 * What the pilot reads at a glance while flying: hull, armour, carrier, wave, boss, score, coins and dash. It writes
 * only what has changed, and never asks the page for a measure.
 */
import { shieldActive } from "../../combat/bosses/shield-drones";
import { labelOf } from "../../combat/flight/controls/controls";
import { trigger } from "../../combat/flight/controls/trigger";
import { dashState, dashText } from "../../combat/flight/dash";
import { isBreakingUp } from "../../combat/ships/breakup";
import { inputDevice } from "../../core/browser/input-device";
import { page, setHudText } from "../../core/browser/page-elements";
import { setStatus } from "../../core/browser/spoken";
import { isPlaying } from "../../core/loop/run-clock";
import { emit, on } from "../../core/moments";
import { define, ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { carrierState, isBreak, run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { formatScore, LEVELS } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { getMissionObjectiveProgressText } from "../../progression/run/directive";
import { getWaveProgressSummary } from "../../progression/run/wave-progress";
import { statusText } from "./status-line";

declare module "../../core/operations" {
  interface Operations {
    /** Writes the HUD and the status line anew. */
    updateHud(): void;
  }
}

const ids = {
  root: "virizaV40Hud",
  healthText: "virizaV40HealthText",
  healthFill: "virizaV40HealthFill",
  armorText: "virizaV40ArmorText",
  armorFill: "virizaV40ArmorFill",
  waveTitle: "virizaV40WaveTitle",
  waveSub: "virizaV40WaveSub",
  combo: "virizaV40Combo",
  boss: "virizaV40Boss",
  bossName: "virizaV40BossName",
  bossHp: "virizaV40BossHp",
  bossFill: "virizaV40BossFill",
  bossStatus: "virizaV40BossStatus",
  carrier: "virizaV40Carrier",
  carrierText: "virizaV40CarrierText",
  dash: "virizaV106DashButton",
  objective: "virizaV106Objective",
  score: "hudScore",
  coins: "hudCoins",
  levelCoins: "hudLevelCoins",
} as const;

const parts = {} as Record<keyof typeof ids, HTMLElement>;

on("starting", () => {
  for (const [name, id] of Object.entries(ids)) {
    parts[name as keyof typeof ids] = document.getElementById(id) as HTMLElement;
  }
  parts.dash.addEventListener("click", () => trigger("dash"));
});

/** A share in percent, 0 to 100; nothing of nothing is 0. */
function percent(value: number, most: number): number {
  const share = (100 * value) / most;
  return most > 0 && Number.isFinite(share) ? Math.min(100, Math.max(0, share)) : 0;
}

const whole = (value: number) => Math.max(0, Math.ceil(value));

function writeGauge(fill: HTMLElement, text: HTMLElement, value: number, most: number): void {
  setHudText(text, `${whole(value)}/${whole(most)}`);
  const share = String(Math.round(percent(value, most)));
  if (fill.ariaValueNow === share) return;
  fill.ariaValueNow = share;
  // The colours stay in their places: what is left of a low bar is red.
  fill.style.clipPath = `inset(0 ${100 - Number(share)}% 0 0)`;
  text.classList.toggle("low", Number(share) < 30);
}

function writeVitals(): void {
  const hull = ops.getMaxHealth();
  const armor = ops.getMaxArmor();
  writeGauge(parts.healthFill, parts.healthText, run.gameRunning ? run.playerHealth : hull, hull);
  writeGauge(parts.armorFill, parts.armorText, run.gameRunning ? run.playerArmor : armor, armor);
}

/** What the present wave asks for. In a break it still tells of the wave that is done, not of the next one. */
let targets = 0;

function targetsText(): string {
  if (isBreak()) return `${targets}/${targets}`;
  const { totalDone, totalRequired } = getWaveProgressSummary();
  targets = totalRequired;
  return `${totalDone}/${targets}`;
}

function writeWave(): void {
  const name = LEVELS[run.levelIndex]?.name;
  const sector = `Sector ${run.levelIndex + 1}`;
  const wave = `Wave ${run.waveIndex || 1}/${WAVES_PER_LEVEL}`;
  setHudText(parts.waveTitle, name ? `${sector} · ${name}` : sector);
  setHudText(page.levelDisplay, `${sector}${name ? ` · ${name}` : ""} | ${wave}`);
  if (!run.gameRunning) return;
  setHudText(parts.waveSub, `${wave} · Targets ${targetsText()}`);
  writeCombo();
}

let shownCombo = 0;

/** From five kills in a row on, each makes the wave's card jump. */
function writeCombo(): void {
  const { comboStreak } = run;
  if (comboStreak === shownCombo) return;
  shownCombo = comboStreak;
  setHudText(parts.combo, comboStreak > 1 ? `Combo ${comboStreak}` : "");
  if (comboStreak >= 5) react("v41-combo", 280);
}

const reactions = new Map<string, number>();

/** Lets the cockpit's cards light up for so many ms. */
function react(look: "v41-impact" | "v41-combo", ms: number): void {
  parts.root.classList.add(look);
  clearTimeout(reactions.get(look));
  reactions.set(
    look,
    window.setTimeout(() => parts.root.classList.remove(look), ms),
  );
}

on("screenFlashed", (id, ms) => {
  if (id === "virizaV41DamageOverlay") react("v41-impact", ms + 80);
  if (id === "virizaV41BossOverlay") react("v41-combo", ms + 80);
});

function writeBoss(): void {
  const boss = run.enemies.find((enemy) => enemy.isBoss && enemy.health > 0);
  parts.boss.classList.toggle("active", boss !== undefined);
  if (!boss) return;
  writeGauge(parts.bossFill, parts.bossHp, boss.health, Math.max(1, boss.maxHealth));
  setHudText(parts.bossName, boss.bossProfile?.name ?? "Sector Boss");
  const phase = Math.max(1, boss.phase || 1);
  const state = shieldActive(boss) ? "shielded by its drones" : "slowed/attackable core";
  setHudText(parts.bossStatus, `Phase ${phase} · ${state}`);
}

let carrierShare = Number.NaN;

/** The carrier's ring turns amber when it is hurt, and red when it is critical. */
function writeCarrier(): void {
  const most = run.gameRunning ? run.carrierMaxIntegrity : ops.getCarrierMaxIntegrity();
  const share = percent(run.gameRunning ? run.carrierIntegrity : most, Math.max(1, most));
  if (share === carrierShare) return;
  carrierShare = share;
  const text = `${Math.round(share)}%`;
  setHudText(parts.carrierText, text);
  parts.carrier.ariaLabel = `Carrier integrity ${text}`;
  parts.carrier.dataset.state = carrierState(share / 100);
  parts.carrier.style.setProperty("--carrier-ring", `${share}%`);
}

let dashFill = "";

function writeDash(): void {
  const { ready, share } = dashState();
  const isTouch = inputDevice() === "touch";
  const text = dashText(isTouch ? "DASH" : "Dash");
  const key = labelOf("dash");
  if (parts.dash.textContent !== text || parts.dash.ariaKeyShortcuts !== key) {
    parts.dash.textContent = text;
    parts.dash.title = `Emergency dash (${key})`;
    parts.dash.ariaLabel = isTouch ? `Emergency dash. ${dashText()}.` : `${text}. Press ${key}.`;
    parts.dash.ariaKeyShortcuts = key;
  }
  const fill = ready ? "0%" : `${Math.round(100 * share)}%`;
  if (fill !== dashFill) parts.dash.style.setProperty("--power-fill", fill);
  dashFill = fill;
  parts.dash.classList.toggle("ready", ready);
  parts.dash.ariaDisabled = String(!ready);
}

function writeObjective(): void {
  const { missionObjective: objective, activeRoute } = run;
  setHudText(
    parts.objective,
    objective
      ? `${objective.name}: ${getMissionObjectiveProgressText(objective)}`
      : (activeRoute?.name ?? "Standard Patrol"),
  );
}

define("updateHud", () => {
  setHudText(parts.score, formatScore(run.score));
  setHudText(parts.coins, formatScore(Math.floor(progress.coins)));
  setHudText(parts.levelCoins, String(run.levelCoins));
  writeVitals();
  writeWave();
  writeBoss();
  writeCarrier();
  writeDash();
  writeObjective();
  const status = statusText();
  if (status !== null) setStatus(status);
  emit("hudUpdate");
});

let wasFlying: boolean | null = null;
let wasBreakingUp = false;

on("frame", () => {
  if (isBreakingUp() !== wasBreakingUp) {
    wasBreakingUp = !wasBreakingUp;
    parts.root.classList.toggle("v40-breakup", wasBreakingUp);
  }
  const flying = isPlaying();
  if (flying === wasFlying) return;
  wasFlying = flying;
  if (flying) ops.updateHud();
  parts.root.classList.toggle("v40-hidden", !flying);
  document.documentElement.classList.toggle("viriza-flying", flying);
  // Behind a menu or a checkpoint nobody tabs into the fight.
  stage.canvas.inert = !flying;
  // In the fight Tab begins at the cockpit: from a closed menu it would lead out of the page, which pauses the run.
  if (flying && !document.activeElement?.matches(":read-write")) stage.canvas.focus({ preventScroll: true });
});
