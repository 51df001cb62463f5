/** Tells the pilot of errors that nobody caught: each once, and never a flood of them. */
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";

/** After one notice the next errors only go to the console, for so many ms. */
const QUIET_MS = 10_000;
const LONGEST = 80;

const told = new Set<string>();
let toldAt = Number.NEGATIVE_INFINITY;

function tell(kind: "Script" | "Promise", message: unknown): void {
  const text = `${kind} error: ${String(message).slice(0, LONGEST)}`;
  const now = clock.now();
  if (told.has(text) || now - toldAt < QUIET_MS) return;
  told.add(text);
  toldAt = now;
  ops.showMegaToast(text, "error");
}

on("ready", () => {
  window.addEventListener("error", ({ message }) => tell("Script", message));
  window.addEventListener("unhandledrejection", ({ reason }) => tell("Promise", reason?.message || reason));
});
