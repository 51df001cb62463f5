/** The /install page: its button opens the browser's install prompt, or explains what to do if there is none. */

interface InstallPrompt extends Event {
  prompt(): Promise<unknown>;
  userChoice: Promise<unknown>;
}

const button = document.getElementById("installButton") as HTMLButtonElement;
const hint = document.getElementById("installHint") as HTMLElement;
let installPrompt: InstallPrompt | undefined;

window.addEventListener("beforeinstallprompt", (event) => {
  event.preventDefault();
  installPrompt = event as InstallPrompt;
  button.disabled = false;
  hint.textContent = "Ready to install.";
});

button.addEventListener("click", async () => {
  if (!installPrompt) {
    hint.textContent = "If the install popup does not appear, tap Chrome menu, then Install app.";
    return;
  }
  const prompt = installPrompt;
  installPrompt = undefined; // it only works once
  await prompt.prompt();
  await prompt.userChoice;
  hint.textContent = "Install request sent.";
});

window.addEventListener("load", () => {
  navigator.serviceWorker?.register("./service-worker.js").catch(() => {});
});
