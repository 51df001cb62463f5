/** The keyboard: which keys belong to the game, which to the page, and what each press does. */
import { topDialog } from "../../../core/browser/dialogs";
import { SALVO_CODE } from "../../../core/browser/input-device";
import { page } from "../../../core/browser/page-elements";
import { services } from "../../../core/services";
import { stage } from "../../../core/state/stage";
import { actionRow } from "./actions.data";
import { actionFor, fixedKey } from "./bindings";
import { ARROW_MOVE, clearMovement, downCodes, holdMovement, releaseKey } from "./held-keys";
import { captureKey } from "./key-capture";
import { noteLayoutKey } from "./key-labels";
import { tabRound } from "./menu-focus";
import { canControlGameplay, handleEscape, isAtCheckpoint, trigger } from "./trigger";

const TEXT_FIELDS = [
  "input:not([type=button], [type=checkbox], [type=color], [type=radio], [type=range], [type=reset], [type=submit])",
  "textarea",
  "select",
  "[contenteditable]:not([contenteditable=false])",
].join();
/** Whether a key goes into a field that the pilot writes in, such as the chat's. */
export function isWriting({ target }: Pick<KeyboardEvent, "target">): boolean {
  return target instanceof Element && target.closest(TEXT_FIELDS) !== null;
}

/** What a key may operate when it has the focus. */
const CONTROLS = `${TEXT_FIELDS}, button, input, a[href], summary, [role=button]`;

/** Keys that would scroll the page, or the one that the game is embedded in. */
const SCROLL_CODES = ["Space", "PageUp", "PageDown", ...Object.keys(ARROW_MOVE)];

/** With these Firefox opens its search bar, which would take the next keys from the ship. They lie beside the arrows and Enter. */
const SEARCH_KEYS = ["/", "'"];

export function listenToKeyboard(): void {
  stage.canvas.tabIndex = 0;
  stage.canvas.ariaLabel = "Kalvion combat area";
  // In the capture phase, so that a key that the game takes reaches nobody else.
  document.addEventListener("keydown", onKeyDown, { capture: true });
  document.addEventListener("keyup", onKeyUp, { capture: true });
  document.addEventListener("pointerdown", onPointerDown, { capture: true });
  document.addEventListener("pointermove", leaveKeyboardMode, { capture: true, passive: true });
}

/** Buttons light up under the pointer again. */
function leaveKeyboardMode(): void {
  document.documentElement.classList.remove("viriza-keyboard-mode");
}

function onPointerDown({ target }: PointerEvent): void {
  leaveKeyboardMode();
  if (target instanceof HTMLCanvasElement) stage.canvas.focus({ preventScroll: true });
}

/** The game has the key: neither the page nor a later listener sees it. */
function take(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

const isShortcut = ({ altKey, ctrlKey, metaKey }: KeyboardEvent) => altKey || ctrlKey || metaKey;

function onKeyDown(event: KeyboardEvent): void {
  const { code } = event;
  document.documentElement.classList.add("viriza-keyboard-mode");
  if (!isShortcut(event)) noteLayoutKey(code, event.key);
  if (captureKey(code)) {
    take(event);
    return;
  }
  if (code === "Tab") {
    const cover = topDialog() ?? (isAtCheckpoint() ? page.rewardOverlay : null);
    if (cover) tabRound(event, cover);
    return;
  }

  const target = event.target instanceof Element ? event.target : document.body;
  const dialog = topDialog();
  if (code === "Escape" && !event.isComposing && (dialog || !isWriting(event))) {
    take(event);
    if (!event.repeat) handleEscape();
    return;
  }
  if (isWriting(event)) return;
  // Whoever listens behind a dialog hears nothing.
  if (dialog && !dialog.contains(target)) event.stopImmediatePropagation();
  // The browser presses a button again and again while Enter is held: the next question would be answered with it.
  if (event.repeat && event.key === "Enter" && target.closest("button")) {
    take(event);
    return;
  }
  if (target.closest(CONTROLS) && !takeFocusFromButton(target, code)) return;
  if (SCROLL_CODES.includes(code) && (target.matches("body, html") || target instanceof HTMLCanvasElement)) {
    event.preventDefault();
  }
  if (SEARCH_KEYS.includes(event.key) && canControlGameplay()) event.preventDefault();
  act(event);
}

function onKeyUp({ code, key }: KeyboardEvent): void {
  // macOS does not tell of keys that are let go under Command: the ship would fly on by itself.
  if (key === "Meta") clearMovement();
  else releaseKey(code);
}

/**
 * A HUD button that was clicked must not keep the keys from the ship, only Enter, which the ship has no use for: it presses
 * the buttons for whoever flies without a pointer. Elsewhere a focused control keeps all its keys.
 */
function takeFocusFromButton(target: Element, code: string): boolean {
  const button = target.closest("button");
  if (!button || !canControlGameplay() || (code === "Enter" && !actionFor(code))) return false;
  button.blur();
  stage.canvas.focus({ preventScroll: true });
  return true;
}

function act(event: KeyboardEvent): void {
  const { code } = event;
  if (code === fixedKey(SALVO_CODE) && !event.repeat && !isShortcut(event) && canControlGameplay()) {
    if (services.virizaSalvo?.launch()) event.preventDefault();
  }
  const action = actionFor(code);
  // Its key closes panels and the menu too.
  if (action === "pause") {
    if (event.repeat) return;
    take(event);
    handleEscape();
    return;
  }
  const movement = action ? actionRow(action)?.movementKey : ARROW_MOVE[code];
  if ((!action && !movement) || !canControlGameplay()) return;
  take(event);
  if (movement) {
    holdMovement(movement, code);
  } else if (action && !event.repeat && !downCodes.has(code)) {
    downCodes.add(code);
    trigger(action);
  }
}
