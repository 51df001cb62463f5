/** The expedition card on the Play page: the difficulty of the next runs, and a summary of the last one. */
import { html, nothing, type TemplateResult } from "lit-html";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { isUnlocked } from "../../core/state/unlocks";
import { formatScore } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { type ExpeditionSummary, lastExpedition } from "../../progression/campaign/expedition";
import { DIFFICULTIES, type ExpeditionMode } from "../../progression/campaign/expedition.data";
import { chooseMode, currentMode, expedition } from "../../progression/campaign/expedition-record";

/**
 * During a run the last summary is hidden, and the mode section appears once "routes" is unlocked.
 * With neither to show, the result is an empty template, so no empty card box is drawn.
 */
export function expeditionCard(): TemplateResult {
  const summary = run.gameRunning ? null : lastExpedition();
  const hasModes = isUnlocked("routes");
  if (!summary && !hasModes) return html``;
  return html`<div class="play-extra dv-expedition">
    ${hasModes ? modeSection() : nothing} ${summary ? summarySection(summary) : nothing}
  </div>`;
}

/**
 * The buttons come from DIFFICULTIES, locked ones included, so the pilot can see what is still to
 * be won. The hint about unlocking is added as long as the list of unlocked ids is shorter than
 * DIFFICULTIES; the parts of the status line are then joined with " | ".
 */
function modeSection(): TemplateResult {
  const { dailySeed, unlockedDifficulties } = expedition();
  const words = [`Mode: ${currentMode().name}`, `Daily seed: ${dailySeed}`];
  if (unlockedDifficulties.length < DIFFICULTIES.length) {
    words.push("Complete the campaign in Standard to unlock the other modes.");
  }
  return html`<section id="virizaExpeditionPanel" aria-label="Sector Expedition">
    <h3>Sector Expedition</h3>
    <div id="virizaExpeditionModes" class="dv-tabs" role="group" aria-label="Mode">
      ${DIFFICULTIES.map((mode) => modeButton(mode, unlockedDifficulties.includes(mode.id)))}
    </div>
    <p id="virizaExpeditionStatus">${words.join(" | ")}</p>
    <p>Controller support and tutorial remain active during every expedition.</p>
  </section>`;
}

/** Disabled during a run, which keeps its mode. */
function modeButton(mode: ExpeditionMode, isUnlocked: boolean): TemplateResult {
  // The pressed state compares objects, not ids, so currentMode() has to return the very row from
  // DIFFICULTIES; a copy would leave all buttons unpressed.
  return html`<button
    type="button"
    data-mode=${mode.id}
    aria-pressed=${mode === currentMode()}
    ?disabled=${!isUnlocked || run.gameRunning}
    @click=${() => select(mode.id)}
  >
    ${isUnlocked ? mode.name : `Locked: ${mode.name}`}
  </button>`;
}

/**
 * chooseMode reports whether it accepted the mode, and that picks the sound. The menus are redrawn
 * in both cases, so the pressed button matches the record again.
 */
function select(id: string): void {
  playUiSound(chooseMode(id) ? "select" : "error");
  ops.renderMenus();
}

/**
 * An empty medal list joins to an empty string, which is falsy, so the line reads "Medals: none".
 */
function summarySection(summary: ExpeditionSummary): TemplateResult {
  const { sector, wave, score, coins, carrierIntegrity, medals, isCampaignDone } = summary;
  return html`<section id="virizaRunSummary" aria-label="Expedition Summary">
    <h3>Expedition Summary</h3>
    <p>Sector ${sector} / Wave ${wave} | Score ${formatScore(score)} | Salvage ${coins}</p>
    <p>Carrier integrity ${carrierIntegrity} | Medals: ${medals.join(", ") || "none"}</p>
    ${isCampaignDone ? html`<p><b>New difficulties unlocked: Veteran, Nightmare and Daily Seed.</b></p>` : nothing}
  </section>`;
}
