/** The perk offer in a break: some cards, of which the pilot picks one by key, click, touch or gamepad. */
import { html, render } from "lit-html";
import { fixedKey } from "../../combat/flight/controls/bindings";
import { codeLabel } from "../../combat/flight/controls/key-labels";
import { isWriting } from "../../combat/flight/controls/keyboard";
import { canControlGameplay } from "../../combat/flight/controls/trigger";
import { speak } from "../../core/browser/speak";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { randomOf } from "../../core/values/random";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { lineIcon } from "./line-icons";
import { onNanitesPicked } from "./nanites";
import { drawPerkChips } from "./perk-chips";
import { perkLevel, perkRun } from "./perk-levels";
import { PERKS, type PerkId, type PerkRow, RARITY } from "./perks.data";

/** The keys of the cards, from left to right. */
const KEYS = ["KeyZ", "KeyX", "KeyC", "KeyV"];
const NOTICE_MS = 1800;

let host: HTMLElement | undefined;

on("ready", () => {
  host = document.createElement("section");
  host.id = "prkOffer";
  host.role = "dialog";
  host.ariaLabel = "Choose a perk";
  host.hidden = true;
  host.addEventListener("pointerdown", (event) => event.stopPropagation());
  ops.placeInCockpit("offer", host);
  // Captures the event before the flight controls see it: while an offer is open, these keys pick cards.
  window.addEventListener("keydown", pickByKey, { capture: true });
});

export function showOffer(cards: readonly PerkRow[]): void {
  if (!host || cards.length === 0) return;
  perkRun.offer = cards;
  render(html`<h2>Choose a perk</h2>${cards.map(card)}`, host);
  host.classList.toggle("four", cards.length > 3);
  host.hidden = false;
  document.documentElement.classList.add("viriza-perk-offer");
  playUiSound("select");
}

function card(perk: PerkRow, index: number) {
  const level = perkLevel(perk.id) + 1;
  return html`<button
    type="button"
    class="cockpit-button perk"
    data-perk=${perk.id}
    style="--rarity: ${RARITY[perk.rarity].color}"
    @click=${() => choose(perk.id)}
  >
    ${lineIcon(perk.icon)}
    <span class="perk-level">${perk.max > 1 ? `LV ${level}/${perk.max}` : "UNIQUE"}</span>
    <b>${perk.name}</b>
    <span class="perk-rarity">${perk.rarity}</span>
    <span class="perk-text">${perk.text(level, Math.round(level * perk.each))}</span>
    <kbd>${codeLabel(fixedKey(KEYS[index] ?? ""))}</kbd>
  </button>`;
}

export function closeOffer(): void {
  perkRun.offer = null;
  if (host) host.hidden = true;
  document.documentElement.classList.remove("viriza-perk-offer");
}

function pickByKey(event: KeyboardEvent): void {
  const perk = perkRun.offer?.[KEYS.findIndex((code) => fixedKey(code) === event.code)];
  if (!perk || event.repeat || event.ctrlKey || event.altKey || event.metaKey) return;
  if (isWriting(event) || !canControlGameplay()) return;
  event.preventDefault();
  choose(perk.id);
}

/** Closes the open offer and grants this perk. Does nothing without an offer. */
export function choose(id: PerkId, auto = false): void {
  if (!perkRun.offer) return;
  closeOffer();
  grant(id, auto);
}

/** Called when the break is over: if the pilot hasn't picked a perk, picks one at random. */
export function autoPickPerk(): void {
  if (perkRun.offer) choose(randomOf(perkRun.offer).id, true);
}

/** Grants one level of a perk. */
export function grant(id: PerkId, auto = false): void {
  const perk = PERKS.find((row) => row.id === id);
  if (!perk) return;
  const level = Math.min(perk.max, perkLevel(id) + 1);
  if (level > perkLevel(id)) services.virizaLive?.count("perks");
  perkRun.stacks[id] = level;
  if (id === "nanites") onNanitesPicked();
  playUiSound("module");
  const text = `${auto ? "Auto-picked" : "Perk"}: ${perk.name}${perk.max > 1 ? ` (level ${level})` : ""}.`;
  speak(text, NOTICE_MS);
  ops.showMegaToast(text, "perk");
  drawPerkChips();
}
