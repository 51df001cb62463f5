/** Reminds a guest, on the Play page and after a defeat, that the progress can be saved for good. */
import { html, render, type TemplateResult } from "lit-html";
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { isGuest } from "./guest-entry";
import { openSaveForm } from "./save-progress-form";

declare module "../../core/services" {
  interface Services {
    virizaGuest: {
      openSaveForm(): void;
      /** Puts the reminder on the defeat screen, or takes it away. Whoever shows that screen calls it. */
      refresh(): void;
    };
  }
}

/** In the Y8 build the portal keeps a guest's progress. */
function save(): void {
  if (services.virizaY8) services.virizaY8.saveGuestProgress();
  else openSaveForm();
}

const saveButton = (label: string, labelAtY8: string) =>
  html`<button class="dv-btn dv-guest-save" type="button" @click=${save}>
    ${services.virizaY8 ? labelAtY8 : label}
  </button>`;

function playCard(): TemplateResult {
  const advice = services.virizaY8
    ? "Log in with Y8 to keep your progress."
    : "Save your progress to keep it and play on any device.";
  return html`<section class="dv-guest-card">
    <p>You are playing as <b>${progress.playerName}</b>. ${advice}</p>
    ${saveButton("Save my progress", "Log in with Y8 to save")}
  </section>`;
}

wrap("menuCards", "guest-reminders", (next) => (page) => {
  const cards = next(page);
  return page === "play" && isGuest() ? [playCard(), ...cards] : cards;
});

function refresh(): void {
  const actions = document.querySelector("#dvDeathScreen.show .dv-death-actions");
  const known = document.querySelector(".dv-death-guest");
  if (!actions || !isGuest()) {
    known?.remove();
    return;
  }
  if (known) return;
  const row = document.createElement("div");
  row.className = "dv-death-guest";
  render(
    html`<p>Playing as a guest: save your progress so you never lose it.</p>
      ${saveButton("Save", "Log in with Y8")}
      <p class="dv-refusal" data-meteor-account-status role="status"></p>`,
    row,
  );
  actions.before(row);
}

// Who saves the progress right there is no guest any more.
on("ready", () => window.addEventListener("viriza-account-changed", refresh));

publish("virizaGuest", { openSaveForm, refresh });
