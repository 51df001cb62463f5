/**
 * Updates the gauges of the HUD: hull, armor, carrier, wave, boss, score, coins and dash. It only writes to elements that
 * have changed and never measures them, so that it forces no layout during the fight.
 */
import { shieldActive } from "../../combat/bosses/shield-drones";
import { labelOf } from "../../combat/flight/controls/controls";
import { trigger } from "../../combat/flight/controls/trigger";
import { dashState, dashText } from "../../combat/flight/dash";
import { isBreakingUp } from "../../combat/ships/breakup";
import { inputDevice } from "../../core/browser/input-device";
import { page, setHudText } from "../../core/browser/page-elements";
import { setStatus } from "../../core/browser/speak";
import { isPlaying } from "../../core/loop/run-clock";
import { emit, on } from "../../core/moments";
import { defineLoop, ops } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { carrierState, isBetweenWaves, run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { formatScore, LEVELS } from "../../core/tables";
import { WAVES_PER_LEVEL } from "../../core/tables/constants";
import { clamp } from "../../core/values/math";
import { getMissionObjectiveProgressText } from "../../progression/run/directive";
import { getWaveProgressSummary } from "../../progression/run/wave-progress";
import { statusText } from "./status-line";

declare module "../../core/operations" {
  interface Operations {
    /** Updates the HUD and the status line now. */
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

/** From 0 to 100. 0 if the maximum is 0. */
function percentOf(value: number, max: number): number {
  return max > 0 ? clamp((100 * value) / max, 0, 100) : 0;
}

const roundUp = (value: number) => Math.max(0, Math.ceil(value));

function writeGauge(fill: HTMLElement, text: HTMLElement, value: number, max: number): void {
  setHudText(text, `${roundUp(value)}/${roundUp(max)}`);
  const percent = String(Math.round(percentOf(value, max)));
  if (fill.ariaValueNow === percent) return;
  fill.ariaValueNow = percent;
  // Clipped instead of scaled, so that only the red end of the colour gradient is left of a low bar.
  fill.style.clipPath = `inset(0 ${100 - Number(percent)}% 0 0)`;
  text.classList.toggle("low", Number(percent) < 30);
}

function writeVitals(): void {
  const hull = ops.getMaxHealth();
  const armor = ops.getMaxArmor();
  writeGauge(parts.healthFill, parts.healthText, run.gameRunning ? run.playerHealth : hull, hull);
  writeGauge(parts.armorFill, parts.armorText, run.gameRunning ? run.playerArmor : armor, armor);
}

/** The targets of the last wave, which stay visible during the countdown to the next one. */
let targets = 0;

function targetsText(): string {
  if (isBetweenWaves()) return `Targets ${targets}/${targets}`;
  const { totalDone, totalRequired, remainingEnemies } = getWaveProgressSummary();
  targets = totalRequired;
  // The goals are reached, but the wave only ends without enemies.
  if (run.waveStragglerSince > 0 && remainingEnemies > 0) {
    return remainingEnemies === 1 ? "1 enemy left" : `${remainingEnemies} enemies left`;
  }
  return `Targets ${totalDone}/${targets}`;
}

function writeWave(): void {
  const name = LEVELS[run.levelIndex]?.name;
  const sector = `Sector ${run.levelIndex + 1}`;
  const wave = `Wave ${run.waveIndex || 1}/${WAVES_PER_LEVEL}`;
  setHudText(parts.waveTitle, name ? `${sector} · ${name}` : sector);
  setHudText(page.levelDisplay, `${sector}${name ? ` · ${name}` : ""} | ${wave}`);
  if (!run.gameRunning) return;
  setHudText(parts.waveSub, `${wave} · ${targetsText()}`);
  writeCombo();
}

let shownCombo = 0;

/** From a combo of 5, each kill highlights the wave's card. */
function writeCombo(): void {
  const { comboStreak } = run;
  if (comboStreak === shownCombo) return;
  shownCombo = comboStreak;
  setHudText(parts.combo, comboStreak > 1 ? `Combo ${comboStreak}` : "");
  if (comboStreak >= 5) highlightCards("v41-combo", 280);
}

const highlightTimers = new Map<string, number>();

function highlightCards(className: "v41-impact" | "v41-combo", ms: number): void {
  parts.root.classList.add(className);
  clearTimeout(highlightTimers.get(className));
  highlightTimers.set(
    className,
    window.setTimeout(() => parts.root.classList.remove(className), ms),
  );
}

on("screenFlashed", (id, ms) => {
  if (id === "virizaV41DamageOverlay") highlightCards("v41-impact", ms + 80);
  if (id === "virizaV41BossOverlay") highlightCards("v41-combo", ms + 80);
});

function writeBoss(): void {
  const boss = run.enemies.find((enemy) => enemy.isBoss && enemy.health > 0);
  parts.boss.classList.toggle("active", boss !== undefined);
  if (!boss) return;
  writeGauge(parts.bossFill, parts.bossHp, boss.health, boss.maxHealth);
  setHudText(parts.bossName, boss.bossProfile?.name ?? "Sector Boss");
  const phase = Math.max(1, boss.phase || 1);
  const state = shieldActive(boss) ? "shielded by its drones" : "slowed/attackable core";
  setHudText(parts.bossStatus, `Phase ${phase} · ${state}`);
}

let shownIntegrity = Number.NaN;

/** Updates the carrier's ring, which is amber when the carrier is damaged, and red when it is critical. */
function writeCarrier(): void {
  const max = run.gameRunning ? run.carrierMaxIntegrity : ops.getCarrierMaxIntegrity();
  const percent = percentOf(run.gameRunning ? run.carrierIntegrity : max, max);
  if (percent === shownIntegrity) return;
  shownIntegrity = percent;
  const text = `${Math.round(percent)}%`;
  setHudText(parts.carrierText, text);
  parts.carrier.ariaLabel = `Carrier integrity ${text}`;
  parts.carrier.dataset.state = carrierState(percent / 100);
  parts.carrier.style.setProperty("--carrier-ring", `${percent}%`);
}

let shownDashFill = "";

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
  if (fill !== shownDashFill) parts.dash.style.setProperty("--power-fill", fill);
  shownDashFill = fill;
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

defineLoop("updateHud", () => {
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

/** null before the first frame. */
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
  // Tab must not reach the canvas behind a menu or a checkpoint.
  stage.canvas.inert = !flying;
  // Start the Tab order at the cockpit. From a menu that has just closed, Tab would leave the page and pause the run.
  if (flying && !document.activeElement?.matches(":read-write")) stage.canvas.focus({ preventScroll: true });
});
