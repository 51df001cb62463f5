/** Reminds guests, on the Play page and after a defeat, to save their progress with a name and a password. */
import { html, render, type TemplateResult } from "lit-html";
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { isGuest } from "./guest-sign-in";
import { openSaveForm } from "./save-progress-form";

declare module "../../core/services" {
  interface Services {
    virizaGuest: {
      openSaveForm(): void;
      /** Adds the reminder to the defeat screen, or removes it. Called whenever that screen is drawn. */
      refresh(): void;
    };
  }
}

/** In the Y8 build, guests save their progress by signing in to Y8. */
function save(): void {
  if (services.virizaY8) services.virizaY8.saveGuestProgress();
  else openSaveForm();
}

const saveButton = (label: string, y8Label: string) =>
  html`<button class="dv-btn dv-guest-save" type="button" @click=${save}>
    ${services.virizaY8 ? y8Label : label}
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

/** The service refuses a new name during a run, so a paused run's menu has no reminder. */
wrap("menuCards", "guest-reminders", (next) => (page) => {
  const cards = next(page);
  return page === "play" && isGuest() && !run.gameRunning ? [playCard(), ...cards] : cards;
});

function refresh(): void {
  const advice = document.querySelector("#dvDeathScreen.show .dv-death-next");
  const existing = document.querySelector(".dv-death-guest");
  if (!advice || !isGuest()) {
    existing?.remove();
    return;
  }
  if (existing) return;
  const row = document.createElement("div");
  row.className = "dv-death-guest";
  render(
    html`<p>Playing as a guest: save your progress so you never lose it.</p>
      ${saveButton("Save", "Log in with Y8")}
      <p class="dv-refusal" data-meteor-account-status role="status"></p>`,
    row,
  );
  advice.append(row);
}

// A guest may save the progress right on the defeat screen.
on("ready", () => window.addEventListener("viriza-account-changed", refresh));

publish("virizaGuest", { openSaveForm, refresh });
