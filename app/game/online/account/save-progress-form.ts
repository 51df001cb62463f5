/** The "Save my progress" form: gives a guest a name and a password, to sign in with on any device. */
import { html, render } from "lit-html";
import { messageOf } from "../../core/browser/ask-service";
import { showDialog } from "../../core/browser/dialogs";
import { upgradeGuest } from "./sign-in";

/**
 * Leaves time to read the success message before the dialog closes.
 */
const CLOSE_DELAY_MS = 1600;

/**
 * The state that `draw` reads. A change becomes visible only with the next `draw`.
 */
const form = { message: "", isGood: false, isSaving: false };
let dialog: HTMLDialogElement | null = null;

/**
 * Leaves `isSaving` alone, so a caller that changes it must do so first or draw again.
 */
function showMessage(message: string, isGood = false): void {
  Object.assign(form, { message, isGood });
  draw();
}

function draw(): void {
  if (!dialog) return;
  const field = (label: string, name: string, type: string) => html`
    <label class="dv-field">
      <span>${label}</span>
      ${
        type === "text"
          ? html`<input name=${name} required maxlength="18" spellcheck="false" autocomplete="username" />`
          : html`<input name=${name} type="password" required minlength="8" autocomplete="new-password" />`
      }
    </label>
  `;
  // The inputs have no bound value, so what the pilot has typed survives each redraw.
  const view = html`
    <form @submit=${submit}>
      <h2 id="dvGuestTitle">Save my progress</h2>
      <p class="dv-guest-lead">
        Choose a pilot name and a password. You keep your coins, ships and sectors, and can sign in on any device.
      </p>
      ${field("Pilot name", "username", "text")} ${field("Password", "password", "password")}
      ${field("Confirm password", "confirm", "password")}
      <p class="dv-guest-error ${form.isGood ? "good" : ""}" role="status">${form.message}</p>
      <div class="dv-guest-actions">
        <button class="dv-btn primary dv-guest-submit" type="submit" ?disabled=${form.isSaving}>Save</button>
        <button class="dv-btn dv-guest-cancel" type="button" @click=${close}>Later</button>
      </div>
    </form>
  `;
  render(view, dialog);
}

function createDialog(): HTMLDialogElement {
  const element = document.createElement("dialog");
  element.id = "dvGuestModal";
  element.className = "question";
  element.setAttribute("aria-labelledby", "dvGuestTitle");
  // The event also fires when the dialog is closed with Escape, which doesn't go through `close`
  // below.
  element.addEventListener("close", () => element.classList.remove("show"));
  // The form fills the dialog, so a click on the dialog itself has hit the backdrop.
  element.addEventListener("click", (event) => event.target === element && close());
  return element;
}

/**
 * The dialog is created once and reused. Its content is drawn before it is shown, so there is an
 * input to focus. If a save is still running, the button stays disabled.
 */
export function openSaveForm(): void {
  dialog ??= createDialog();
  showMessage("");
  dialog.classList.add("show");
  showDialog(dialog);
  dialog.querySelector("input")?.focus();
}

function close(): void {
  dialog?.close();
}

/**
 * Returns an empty string if all is well. The stripped name serves only for counting: "Åse" leaves
 * "se" and passes, "Åé1" leaves "1" and is refused.
 */
function validationError(name: string, password: string, confirmed: string): string {
  const usable = name.replace(/[^a-z0-9 _-]/gi, "").trim();
  if (usable.length < 2) return "Choose a pilot name with at least 2 letters or numbers.";
  if (password.length < 8) return "The password needs at least 8 characters.";
  return password === confirmed ? "" : "The passwords do not match.";
}

async function submit(event: SubmitEvent): Promise<void> {
  event.preventDefault();
  // Read before the first `await`, because the browser clears `currentTarget` once the event has
  // been handled.
  const element = event.currentTarget as HTMLFormElement;
  const value = (name: string) => String(new FormData(element).get(name) ?? "");
  const name = value("username").trim();
  const problem = validationError(name, value("password"), value("confirm"));
  if (problem) return showMessage(problem);

  // Set before the message, whose redraw then disables the button against a second submit.
  form.isSaving = true;
  showMessage("Saving…");
  try {
    // The message shows the name from the response, which is the one to sign in with, rather than
    // the typed one.
    const { username } = await upgradeGuest(name, value("password"));
    showMessage(`Done! Sign in as ${username} from any device.`, true);
    // The dialog's inputs are reused, so the passwords would still be there when it is opened
    // again.
    for (const field of element.querySelectorAll<HTMLInputElement>("[type=password]")) field.value = "";
    setTimeout(close, CLOSE_DELAY_MS);
  } catch (error) {
    showMessage(messageOf(error, "Your progress could not be saved. Try again."));
  } finally {
    form.isSaving = false;
    // The message was drawn while `isSaving` was still true, so only this redraw enables the
    // button again, after success and failure alike.
    draw();
  }
}
