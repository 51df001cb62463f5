/** Handles key presses, and decides which ones belong to the game and which to the page. */
import { topDialog } from "../../../core/browser/dialogs";
import { SALVO_CODE } from "../../../core/browser/input-device";
import { page } from "../../../core/browser/page-elements";
import { services } from "../../../core/services";
import { stage } from "../../../core/state/stage";
import { actionRow } from "./actions.data";
import { actionFor, fixedKey } from "./bindings";
import { ARROW_MOVE, clearMovement, downCodes, holdMovement, releaseKey } from "./held-keys";
import { captureKey, waitingAction } from "./key-capture";
import { noteLayoutKey } from "./key-labels";
import { trapTab } from "./menu-focus";
import { canControlGameplay, handleEscape, isAtCheckpoint, trigger } from "./trigger";

const TEXT_FIELDS = [
  "input:not([type=button], [type=checkbox], [type=color], [type=radio], [type=range], [type=reset], [type=submit])",
  "textarea",
  "select",
  "[contenteditable]:not([contenteditable=false])",
].join();

/** Whether a key press goes to a text field, such as the chat. */
export function isWriting({ target }: Pick<KeyboardEvent, "target">): boolean {
  return target instanceof Element && target.closest(TEXT_FIELDS) !== null;
}

/** Elements that handle key presses themselves while they have the focus. */
const CONTROLS = `${TEXT_FIELDS}, button, input, a[href], summary, [role=button]`;

/** Keys that would scroll this page, or the page that embeds the game. */
const SCROLL_CODES = ["Space", "PageUp", "PageDown", ...Object.keys(ARROW_MOVE)];

/**
 * These keys open the search bar in Firefox, which would then receive the ship's keys. They are easy to hit by
 * accident.
 */
const SEARCH_KEYS = ["/", "'"];

export function listenToKeyboard(): void {
  stage.canvas.tabIndex = 0;
  stage.canvas.ariaLabel = "Kalvion combat area";
  // In the capture phase, so that no other listener sees a key that the game handles.
  document.addEventListener("keydown", onKeyDown, { capture: true });
  document.addEventListener("keyup", onKeyUp, { capture: true });
  document.addEventListener("pointerdown", onPointerDown, { capture: true });
  document.addEventListener("pointermove", leaveKeyboardMode, { capture: true, passive: true });
}

/** Shows hover effects again. */
function leaveKeyboardMode(): void {
  document.documentElement.classList.remove("viriza-keyboard-mode");
}

function onPointerDown({ target }: PointerEvent): void {
  leaveKeyboardMode();
  if (target instanceof HTMLCanvasElement) stage.canvas.focus({ preventScroll: true });
}

/** Marks a key press as handled: neither the browser nor other listeners react to it. */
function consume(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

const isShortcut = ({ altKey, ctrlKey, metaKey }: KeyboardEvent) => altKey || ctrlKey || metaKey;

function onKeyDown(event: KeyboardEvent): void {
  const { code } = event;
  document.documentElement.classList.add("viriza-keyboard-mode");
  if (!isShortcut(event)) noteLayoutKey(code, event.key);
  // The key that has pressed the button for a new binding may still be held.
  if ((event.repeat && waitingAction()) || captureKey(code)) {
    consume(event);
    return;
  }
  if (code === "Tab") {
    const cover = topDialog() ?? (isAtCheckpoint() ? page.rewardOverlay : null);
    if (cover) trapTab(event, cover);
    return;
  }

  const target = event.target instanceof Element ? event.target : document.body;
  const dialog = topDialog();
  if (code === "Escape" && !event.isComposing && (dialog || !isWriting(event))) {
    consume(event);
    if (!event.repeat) handleEscape();
    return;
  }
  if (isWriting(event)) return;
  // Listeners behind a dialog don't receive key presses.
  if (dialog && !dialog.contains(target)) event.stopImmediatePropagation();
  // While Enter is held, the browser keeps clicking the focused button. That would also confirm the next dialog.
  if (event.repeat && event.key === "Enter" && target.closest("button")) {
    consume(event);
    return;
  }
  if (target.closest(CONTROLS) && !takeFocusFromButton(target, code)) return;
  if (SCROLL_CODES.includes(code) && (target.matches("body, html") || target instanceof HTMLCanvasElement)) {
    event.preventDefault();
  }
  if (SEARCH_KEYS.includes(event.key) && canControlGameplay()) event.preventDefault();
  performAction(event);
}

function onKeyUp({ code, key }: KeyboardEvent): void {
  // macOS sends no keyup for keys that are released while Command is held: the ship would keep flying.
  if (key === "Meta") clearMovement();
  else releaseKey(code);
}

/**
 * In flight, a HUD button that still has the focus gives it up, so that key presses control the ship. Only Enter still
 * clicks it, for players without a pointer. Everywhere else the focused control keeps the focus, and this returns
 * false.
 */
function takeFocusFromButton(target: Element, code: string): boolean {
  const button = target.closest("button");
  if (!button || !canControlGameplay() || (code === "Enter" && !actionFor(code))) return false;
  button.blur();
  stage.canvas.focus({ preventScroll: true });
  return true;
}

function performAction(event: KeyboardEvent): void {
  const { code } = event;
  if (code === fixedKey(SALVO_CODE) && !event.repeat && !isShortcut(event) && canControlGameplay()) {
    if (services.virizaSalvo?.launch()) event.preventDefault();
  }
  const action = actionFor(code);
  // This key also closes panels and the menu.
  if (action === "pause") {
    if (event.repeat) return;
    consume(event);
    handleEscape();
    return;
  }
  const movement = action ? actionRow(action)?.movementKey : ARROW_MOVE[code];
  if ((!action && !movement) || !canControlGameplay()) return;
  consume(event);
  if (movement) {
    holdMovement(movement, code);
  } else if (action && !event.repeat && !downCodes.has(code)) {
    downCodes.add(code);
    trigger(action);
  }
}
