/**
 * The letter that stands on a key. Bindings are places on the keyboard, and the
 * same place carries another letter in another country: it is guessed from the
 * language and learned from the keys that are pressed.
 */
import { emit } from "../../../core/moments";

const AZERTY: Record<string, string> = { KeyQ: "A", KeyA: "Q", KeyW: "Z", KeyZ: "W", Semicolon: "M", KeyM: "," };
const QWERTZ: Record<string, string> = { KeyZ: "Y", KeyY: "Z" };

const NAMES: Record<string, string> = {
  Space: "Space",
  Escape: "Esc",
  Enter: "Enter",
  Backspace: "Backspace",
  Delete: "Delete",
  ArrowUp: "Arrow Up",
  ArrowDown: "Arrow Down",
  ArrowLeft: "Arrow Left",
  ArrowRight: "Arrow Right",
  PageUp: "Page Up",
  PageDown: "Page Down",
  Home: "Home",
  End: "End",
};

const isLetterKey = (code: string) => /^(Key[A-Z]|Semicolon)$/.test(code);

let layoutGuess: Record<string, string> | null = null;
const layoutNames = new Map<string, string>();
let refreshTimer: ReturnType<typeof setTimeout> | undefined;

/** Starts anew from the language that the player reads. */
export function guessLayout(language: string): void {
  layoutNames.clear();
  layoutGuess = null;
  if (/^fr(-(fr|be|lu|mc))?$/i.test(language)) layoutGuess = AZERTY;
  if (/^de(-(de|at|ch|lu))?$/i.test(language)) layoutGuess = QWERTZ;
}

/** Learns from a key that was pressed, or from the browser's own map, which letter it carries. */
export function noteLayoutKey(code: string, key: string): void {
  if (!isLetterKey(code) || key.length !== 1) return;
  const letter = key.toUpperCase();
  if (!/^[\p{L},;]$/u.test(letter)) return;
  if (AZERTY[code] === letter) layoutGuess = AZERTY;
  else if (QWERTZ[code] === letter) layoutGuess = QWERTZ;
  else if (layoutGuess?.[code]) layoutGuess = null;

  if (layoutNames.get(code) === letter) return;
  layoutNames.set(code, letter);
  clearTimeout(refreshTimer);
  refreshTimer = setTimeout(() => {
    emit("controlsChanged");
    window.dispatchEvent(new Event("viriza-key-layout"));
  }, 60);
}

/** A key as the player reads it. */
export function codeLabel(code = ""): string {
  const learned = isLetterKey(code) && (layoutNames.get(code) ?? layoutGuess?.[code]);
  if (learned) return learned;
  return (
    NAMES[code] ??
    code
      .replace(/^(Key|Digit)(?=[A-Z\d]$)/, "")
      .replace(/^Numpad(?=\d$)/, "Numpad ")
      .replace(/([a-z])(?=[A-Z])/g, "$1 ")
  );
}
