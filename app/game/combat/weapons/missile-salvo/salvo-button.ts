/** The salvo's button in the cockpit, which also shows its cooldown. */
import { html, render } from "lit-html";
import { inputDevice, SALVO_CODE } from "../../../core/browser/input-device";
import { setHidden } from "../../../core/browser/page-elements";
import { on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import { services } from "../../../core/services";
import { run } from "../../../core/state/run";
import { isUnlocked } from "../../../core/state/unlocks";
import { missileCount, salvoLeft } from "./salvo";

/** Its button on a gamepad. */
const PAD_BUTTON = "Y";

let card: HTMLElement | undefined;
/** The state that was rendered last. */
let rendered = "";

// Until this has run, `card` is undefined and HUD updates do nothing. The card starts hidden and
// is shown by the first update that finds the salvo unlocked during a run.
on("ready", () => {
  card = document.createElement("div");
  card.id = "slvCard";
  card.hidden = true;
  ops.placeInCockpit("actions", card);
});

on("hudUpdate", () => {
  if (!card) return;
  const isShown = run.gameRunning && isUnlocked("salvo");
  setHidden(card, !isShown);
  if (!isShown) return;
  const { ms, share } = salvoLeft();
  // The remaining share, so the fill falls from 100 after a launch to 0 when ready.
  const fill = Math.round(100 * share);
  // Rounds up, so the text counts down to 1 and turns to ready only at 0 ms: 13,001 ms gives 14, 1
  // ms gives 1.
  const seconds = Math.ceil(ms / 1000 - 1e-6);
  const device = inputDevice();
  const key = device === "pad" ? PAD_BUTTON : services.VirizaControlsV107?.fixedKeyName(SALVO_CODE) || "F";
  const ready = device === "touch" ? "Ready" : `Ready - press ${key}`;
  const text = seconds > 0 ? `${seconds} s` : `${ready} (${missileCount()} missiles)`;
  // Must cover everything that the card shows, or a change would not be drawn. `text` already
  // holds the seconds and the missile count.
  const signature = `${fill} ${key} ${text}`;
  if (signature === rendered) return;
  rendered = signature;
  card.className = ms > 0 ? "cooldown" : "ready";
  card.style.setProperty("--power-fill", `${fill}%`);
  render(template(seconds, key, text), card);
});

function template(seconds: number, key: string, text: string) {
  // `aria-disabled` doesn't block clicks, so a click during the cooldown still calls `launch()`,
  // which then returns false without firing.
  return html`<button
      type="button"
      class="cockpit-button power-button"
      title="Missile salvo (${key})"
      aria-label="Missile salvo. ${text}"
      aria-disabled=${seconds > 0}
      @click=${() => services.virizaSalvo?.launch()}
    >
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <path d="M12 2.5c2 1.9 2.8 4 2.8 6.5v6H9.2V9c0-2.5.8-4.6 2.8-6.5zM9.2 11.5 6.5 15v2.5l2.7-1.5M14.8 11.5l2.7 3.5v2.5l-2.7-1.5M10.5 18v3M13.5 18v3" />
      </svg>
      <span>${key}</span>
      <b>${seconds > 0 ? `${seconds}s` : "SALVO"}</b>
    </button>
    <div class="power-info">
      <b>SALVO</b>
      <span>${text}</span>
    </div>`;
}
