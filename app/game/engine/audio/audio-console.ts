/** The audio console on the Settings page: mute, music, effects. */
import { html, type TemplateResult } from "lit-html";
import { exposeToConsole } from "../../core/console-names";
import { ops, wrap } from "../../core/operations";
import { progress } from "../../core/state/progress";
import { applyMasterVolume } from "./buses";
import { flipMute, musicLevel, setMusicLevel, setSfxLevel, sfxLevel } from "./levels";

/** Mutes or unmutes all sound. */
export function toggleMute(): void {
  flipMute();
  applyLevels();
}

/**
 * Both the mute button and the sliders end here, after they have stored their change: the buses
 * take their gains from the stored mute and levels, and the redraw brings the labels up to date.
 */
function applyLevels(): void {
  applyMasterVolume();
  ops.requestProgressSave();
  ops.renderMenus();
}

// Adds the card after whatever the wrapped function returns for the settings page; other pages
// pass through unchanged.
wrap(
  "menuCards",
  "audio-console",
  (next) => (page) => (page === "settings" ? [...next(page), audioConsole()] : next(page)),
);

function audioConsole(): TemplateResult {
  return html`<section id="virizaV106Audio" class="dv-card">
    <h3>Audio Console</h3>
    <p>Separate music and combat effects levels.</p>
    <button id="muteButton" type="button" class="dv-btn" @click=${() => toggleMute()}>
      ${progress.muted ? "Unmute All" : "Mute All"}
    </button>
    ${slider("music", "Music", musicLevel(), setMusicLevel)} ${slider("sfx", "Effects", sfxLevel(), setSfxLevel)}
  </section>`;
}

function slider(id: "music" | "sfx", label: string, level: number, setLevel: (level: number) => void): TemplateResult {
  // Levels are fractions and the slider counts in percent: 0.35 shows as 35, and a drag to 40
  // stores 0.4.
  const percent = Math.round(level * 100);
  const onInput = (event: Event) => {
    setLevel(Number((event.target as HTMLInputElement).value) / 100);
    applyLevels();
  };
  // The slider keeps its level while the label reads "Muted", since muting silences only the
  // master bus and leaves both levels alone.
  return html`<label class="dv-row">
    <span>${label}</span>
    <input id="${id}VolumeSlider" type="range" min="0" max="100" .value=${String(percent)} @input=${onInput} />
    <output id="${id}VolumeValue">${progress.muted ? "Muted" : `${percent}%`}</output>
  </label>`;
}

exposeToConsole({ toggleMute });
