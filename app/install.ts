/** The install page: its button shows the browser's own prompt, and says what to do where there is none. */

interface InstallPrompt extends Event {
  prompt(): Promise<unknown>;
  userChoice: Promise<unknown>;
}

const button = document.getElementById("installButton") as HTMLButtonElement;
const hint = document.getElementById("installHint") as HTMLElement;
let offered: InstallPrompt | undefined;

window.addEventListener("beforeinstallprompt", (event) => {
  event.preventDefault();
  offered = event as InstallPrompt;
  button.disabled = false;
  hint.textContent = "Ready to install.";
});

button.addEventListener("click", async () => {
  if (!offered) {
    hint.textContent = "If the install popup does not appear, tap Chrome menu, then Install app.";
    return;
  }
  const prompt = offered;
  offered = undefined; // it serves once
  await prompt.prompt();
  await prompt.userChoice;
  hint.textContent = "Install request sent.";
});

window.addEventListener("load", () => {
  navigator.serviceWorker?.register("./service-worker.js").catch(() => {});
});
