/**
 * Names of keys. Bindings are physical key positions, and the letter at a position depends on the keyboard layout. The
 * layout is guessed from the language, then learned from the keys that are pressed.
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

/** Resets what was learned, and guesses the layout from the player's language. */
export function guessLayout(language: string): void {
  layoutNames.clear();
  layoutGuess = null;
  if (/^fr(-(fr|be|lu|mc))?$/i.test(language)) layoutGuess = AZERTY;
  if (/^de(-(de|at|ch|lu))?$/i.test(language)) layoutGuess = QWERTZ;
}

/** Learns the letter on a key, from a key press or from the browser's layout map. */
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

/** The name of a key, for the player. */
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
