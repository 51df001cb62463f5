/** Shows a notice for uncaught errors. Each error is shown only once, and at most one every ten seconds. */
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";

const MIN_INTERVAL_MS = 10_000;
const MAX_LENGTH = 80;

const shown = new Set<string>();
let shownAt = Number.NEGATIVE_INFINITY;

function showError(kind: "Script" | "Promise", message: unknown): void {
  const text = `${kind} error: ${String(message).slice(0, MAX_LENGTH)}`;
  const now = clock.now();
  if (shown.has(text) || now - shownAt < MIN_INTERVAL_MS) return;
  shown.add(text);
  shownAt = now;
  ops.showMegaToast(text, "error");
}

on("ready", () => {
  window.addEventListener("error", ({ message }) => showError("Script", message));
  window.addEventListener("unhandledrejection", ({ reason }) => showError("Promise", reason?.message || reason));
});
