/** Moving the focus by direction: from where it is to the nearest control that way, as a stick points. */
import { topDialog } from "../../../core/browser/dialogs";

const CONTROLS =
  "button:enabled, a[href], summary, input:enabled:not([type=hidden]), select:enabled, [tabindex]:not([tabindex='-1'])";
/** A step to the side costs this much more than one ahead. */
const SIDE_COST = 2.2;
/** What lies less far ahead than this is beside, in pixels. */
const LEAST_AHEAD = 4;

/** What can be pressed now: in the topmost dialog, else on the whole page. */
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
  // A page that is just fading in counts already.
  return Number(getComputedStyle(element).opacity) > 0.05;
}

/** What key or pad has pressed last. */
let pressed: HTMLElement | undefined;

/** A button that can't be pressed again, as after the last coins are spent, loses the focus. */
export function pressedOut(): HTMLElement | undefined {
  return pressed?.matches(":disabled") && isShown(pressed) ? pressed : undefined;
}

/** Without an element what comes next is chosen from anew, though the same button may be there again. */
export function notePressed(element?: HTMLElement): void {
  pressed = element;
}

/** Where the next step begins: at the focus, which may have been scrolled away, or where it was lost. */
function presentPlace(): HTMLElement | undefined {
  const focused = document.activeElement;
  const isControl = focused instanceof HTMLElement && focused.matches(CONTROLS) && isShown(focused);
  return isControl ? focused : pressedOut();
}

interface Spot {
  x: number;
  y: number;
}

/** The spot that a step from `from` in a direction leads to; -1 when there is none that way. */
export function nearestAhead(from: Spot, spots: readonly Spot[], dx: number, dy: number): number {
  let nearest = -1;
  let least = Number.POSITIVE_INFINITY;
  for (const [index, { x, y }] of spots.entries()) {
    const ahead = (x - from.x) * dx + (y - from.y) * dy;
    const cost = ahead + SIDE_COST * Math.abs((x - from.x) * dy - (y - from.y) * dx);
    if (ahead <= LEAST_AHEAD || cost >= least) continue;
    nearest = index;
    least = cost;
  }
  return nearest;
}

/** The middle of what is seen of a control; a long list goes on below the window. */
function centre(element: HTMLElement): Spot {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  return { x: (left + right) / 2, y: (Math.max(0, top) + Math.min(window.innerHeight, bottom)) / 2 };
}

/** Moves the focus one step; y points down the screen. */
export function moveFocus(dx: number, dy: number): void {
  const controls = focusables();
  const place = presentPlace();
  if (!place) {
    giveFocus(first(controls));
    return;
  }
  if (dx && slide(place, dx)) return;
  const ahead = (among: HTMLElement[]) => among[nearestAhead(centre(place), among.map(centre), dx, dy)];
  // A page is gone through to its end, also where nothing can be pressed, before a step up or down leads out of it. So is
  // a list in it that scrolls by itself.
  for (let view = dy ? scrolledView(place) : null; view; view = scrolledView(view.parentElement)) {
    const next = ahead(controls.filter((element) => view?.contains(element)));
    if (next) giveFocus(next);
    if (next || scrollOn(view, dy)) return;
  }
  giveFocus(ahead(controls));
}

function scrolledView(element: HTMLElement | null): HTMLElement | null {
  let view = element;
  while (view && !/auto|scroll/.test(getComputedStyle(view).overflowY)) view = view.parentElement;
  return view;
}

/** Half a view further; false at its end. */
function scrollOn(view: HTMLElement, dy: number): boolean {
  const before = view.scrollTop;
  view.scrollBy({ top: (dy * view.clientHeight) / 2, behavior: "instant" });
  return view.scrollTop !== before;
}

/** Left and right move a slider's knob. */
function slide(element: HTMLElement, dx: number): boolean {
  if (!(element instanceof HTMLInputElement) || element.type !== "range") return false;
  const steps = Math.max(1, Math.round((Number(element.max) - Number(element.min)) / 20 / (Number(element.step) || 1)));
  if (dx > 0) element.stepUp(steps);
  else element.stepDown(steps);
  tellOfChange(element);
  return true;
}

function tellOfChange(element: HTMLElement): void {
  for (const type of ["input", "change"]) element.dispatchEvent(new Event(type, { bubbles: true }));
}

/** Tab stays inside what lies over the game: after its last control comes the first again. */
export function tabRound(event: KeyboardEvent, cover: HTMLElement): void {
  const controls = [...cover.querySelectorAll<HTMLElement>(`${CONTROLS}, textarea:enabled`)].filter(
    (element) => element.tabIndex >= 0 && element.checkVisibility({ visibilityProperty: true }),
  );
  const end = controls.at(event.shiftKey ? 0 : -1);
  const focused = document.activeElement;
  if (focused !== end && focused !== cover && cover.contains(focused)) return;
  event.preventDefault();
  controls.at(event.shiftKey ? -1 : 0)?.focus();
}

function giveFocus(element: HTMLElement | undefined): void {
  element?.focus({ preventScroll: true });
  element?.scrollIntoView({ block: "nearest", inline: "nearest" });
}

/** Where a screen's focus begins: at the one thing to do there. */
function first(controls: readonly HTMLElement[]): HTMLElement | undefined {
  return controls.find((element) => element.matches('.primary, [data-place="offer"] button')) ?? controls[0];
}

/** Presses what has the focus; a list goes on to its next entry. */
export function pressFocused(): void {
  const controls = focusables();
  const focused = controls.find((element) => element === document.activeElement);
  if (!focused) {
    if (!pressedOut()) giveFocus(first(controls));
  } else if (focused instanceof HTMLSelectElement) {
    focused.selectedIndex = (focused.selectedIndex + 1) % focused.options.length;
    tellOfChange(focused);
  } else {
    notePressed(focused);
    focused.click();
  }
}
