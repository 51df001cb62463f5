/** Directional focus navigation: moves the focus to the nearest control in a direction. */
import { topDialog } from "../../../core/browser/dialogs";

const CONTROLS =
  "button:enabled, a[href], summary, input:enabled:not([type=hidden]), select:enabled, [tabindex]:not([tabindex='-1'])";
/** Distance to the side counts this many times as much as distance ahead. */
const SIDE_COST = 2.2;
/** A control must be more than this far ahead, in pixels. */
const MIN_AHEAD = 4;

/** All controls that can be used now: those of the topmost dialog, or else of the whole page. */
export function focusables(): HTMLElement[] {
  const scope = topDialog() ?? document.body;
  return [...scope.querySelectorAll<HTMLElement>(CONTROLS)].filter((element) => {
    const { top, right, bottom, left } = element.getBoundingClientRect();
    return isShown(element) && bottom > 0 && right > 0 && top < window.innerHeight && left < window.innerWidth;
  });
}

function isShown(element: HTMLElement): boolean {
  if (element instanceof HTMLCanvasElement) return false;
  const { width, height } = element.getBoundingClientRect();
  if (width < 4 || height < 4 || !element.checkVisibility({ visibilityProperty: true })) return false;
  // A page that is still fading in counts as shown, but a report doesn't until it accepts clicks.
  const { opacity, pointerEvents } = getComputedStyle(element);
  return Number(opacity) > 0.05 && pointerEvents !== "none";
}

/** The control that was last pressed with Enter or the gamepad. */
let pressed: HTMLElement | undefined;

export function rememberPressed(element: HTMLElement): void {
  pressed = element;
}

export function forgetPressed(): void {
  pressed = undefined;
}

/**
 * The button that was just pressed, if that has disabled it, for example because the last coins are spent. Browsers
 * take the focus away from a disabled button, and navigation has to continue from there.
 */
export function disabledAfterPress(): HTMLElement | undefined {
  return pressed?.matches(":disabled") && isShown(pressed) ? pressed : undefined;
}

/** Where navigation starts: the focused control, even if it is scrolled out of view, or the one that lost the focus. */
function currentControl(): HTMLElement | undefined {
  const focused = document.activeElement;
  const isControl = focused instanceof HTMLElement && focused.matches(CONTROLS) && isShown(focused);
  return isControl ? focused : disabledAfterPress();
}

interface Spot {
  x: number;
  y: number;
}

/** Index of the nearest spot in a direction; -1 if there is none. */
export function nearestAhead(from: Spot, spots: readonly Spot[], dx: number, dy: number): number {
  let nearest = -1;
  let lowestCost = Number.POSITIVE_INFINITY;
  for (const [index, { x, y }] of spots.entries()) {
    const ahead = (x - from.x) * dx + (y - from.y) * dy;
    const cost = ahead + SIDE_COST * Math.abs((x - from.x) * dy - (y - from.y) * dx);
    if (ahead <= MIN_AHEAD || cost >= lowestCost) continue;
    nearest = index;
    lowestCost = cost;
  }
  return nearest;
}

/** The centre of a control's visible part: a long list may continue below the window. */
function centre(element: HTMLElement): Spot {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  return { x: (left + right) / 2, y: (Math.max(0, top) + Math.min(window.innerHeight, bottom)) / 2 };
}

/** Moves the focus in a direction; positive y is down. */
export function moveFocus(dx: number, dy: number): void {
  const controls = focusables();
  const current = currentControl();
  if (!current) {
    focusAndReveal(defaultControl(controls));
    return;
  }
  if (dx && moveSlider(current, dx)) return;
  const ahead = (among: HTMLElement[]) => among[nearestAhead(centre(current), among.map(centre), dx, dy)];
  // Up and down first go through the scrollable list or page that the control is in, and scroll it to its end even if
  // there is nothing to focus. Only then does the focus leave it.
  for (let view = dy ? scrollableParent(current) : null; view; view = scrollableParent(view.parentElement)) {
    const next = ahead(controls.filter((element) => view?.contains(element)));
    if (next) focusAndReveal(next);
    if (next || scrollFurther(view, dy)) return;
  }
  focusAndReveal(ahead(controls));
}

/** The element itself, or its closest ancestor, that scrolls vertically. */
function scrollableParent(element: HTMLElement | null): HTMLElement | null {
  let view = element;
  while (view && !/auto|scroll/.test(getComputedStyle(view).overflowY)) view = view.parentElement;
  return view;
}

/** Scrolls by half the view's height; false at its end. */
function scrollFurther(view: HTMLElement, dy: number): boolean {
  const before = view.scrollTop;
  view.scrollBy({ top: (dy * view.clientHeight) / 2, behavior: "instant" });
  return view.scrollTop !== before;
}

/** Left and right change a slider's value. False if the element isn't a slider. */
function moveSlider(element: HTMLElement, dx: number): boolean {
  if (!(element instanceof HTMLInputElement) || element.type !== "range") return false;
  const steps = Math.max(1, Math.round((Number(element.max) - Number(element.min)) / 20 / (Number(element.step) || 1)));
  if (dx > 0) element.stepUp(steps);
  else element.stepDown(steps);
  dispatchChange(element);
  return true;
}

function dispatchChange(element: HTMLElement): void {
  for (const type of ["input", "change"]) element.dispatchEvent(new Event(type, { bubbles: true }));
}

/** Keeps Tab inside an overlay: after its last control comes the first one again. */
export function trapTab(event: KeyboardEvent, overlay: HTMLElement): void {
  const controls = [...overlay.querySelectorAll<HTMLElement>(`${CONTROLS}, textarea:enabled`)].filter(
    (element) => element.tabIndex >= 0 && element.checkVisibility({ visibilityProperty: true }),
  );
  const end = controls.at(event.shiftKey ? 0 : -1);
  const focused = document.activeElement;
  if (focused !== end && focused !== overlay && overlay.contains(focused)) return;
  event.preventDefault();
  controls.at(event.shiftKey ? -1 : 0)?.focus();
}

function focusAndReveal(element: HTMLElement | undefined): void {
  element?.focus({ preventScroll: true });
  element?.scrollIntoView({ block: "nearest", inline: "nearest" });
}

/** The control that gets the focus first on a screen: its primary button, if it has one. */
function defaultControl(controls: readonly HTMLElement[]): HTMLElement | undefined {
  return controls.find((element) => element.matches('.primary, [data-place="offer"] button')) ?? controls[0];
}

/** Clicks the focused control, or selects the next option of a select box. */
export function pressFocused(): void {
  const controls = focusables();
  const focused = controls.find((element) => element === document.activeElement);
  if (!focused) {
    if (!disabledAfterPress()) focusAndReveal(defaultControl(controls));
  } else if (focused instanceof HTMLSelectElement) {
    focused.selectedIndex = (focused.selectedIndex + 1) % focused.options.length;
    dispatchChange(focused);
  } else {
    rememberPressed(focused);
    focused.click();
  }
}
