/**
 * The expeditions on the deck's first page: the mode of the runs to come, and what the last one brought. Why it ended
 * stands beside the ship.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { isOpen } from "../../core/state/unlocks";
import { formatScore } from "../../core/tables";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { type ExpeditionSummary, lastExpedition } from "../../progression/campaign/expedition";
import { DIFFICULTIES, type ExpeditionMode } from "../../progression/campaign/expedition.data";
import { chooseMode, currentMode, expedition } from "../../progression/campaign/expedition-record";

export function expeditionCard(): TemplateResult {
  const summary = run.gameRunning ? null : lastExpedition();
  const hasModes = isOpen("routes");
  if (!summary && !hasModes) return html``;
  return html`<div class="play-extra dv-expedition">
    ${hasModes ? modes() : nothing} ${summary ? summaryOf(summary) : nothing}
  </div>`;
}

function modes(): TemplateResult {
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

/** A run keeps the mode that it began in. */
function modeButton(mode: ExpeditionMode, isUnlocked: boolean): TemplateResult {
  return html`<button
    type="button"
    data-mode=${mode.id}
    aria-pressed=${mode === currentMode()}
    ?disabled=${!isUnlocked || run.gameRunning}
    @click=${() => pick(mode.id)}
  >
    ${isUnlocked ? mode.name : `Locked: ${mode.name}`}
  </button>`;
}

function pick(id: string): void {
  playUiSound(chooseMode(id) ? "select" : "error");
  ops.renderMenus();
}

function summaryOf(summary: ExpeditionSummary): TemplateResult {
  const { sector, wave, score, coins, carrierIntegrity, medals, isCampaignDone } = summary;
  return html`<section id="virizaRunSummary" aria-label="Expedition Summary">
    <h3>Expedition Summary</h3>
    <p>Sector ${sector} / Wave ${wave} | Score ${formatScore(score)} | Salvage ${coins}</p>
    <p>Carrier integrity ${carrierIntegrity} | Medals: ${medals.join(", ") || "none"}</p>
    ${isCampaignDone ? html`<p><b>New difficulties unlocked: Veteran, Nightmare and Daily Seed.</b></p>` : nothing}
  </section>`;
}
