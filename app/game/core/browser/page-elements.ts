/** The elements of index.html that the game uses, by id. */

const ids = [
  "statusDisplay",
  "levelDisplay",
  "menuButton",
  "welcomeScreen",
  "menu",
  "rewardOverlay",
  "rewardTitle",
  "rewardSummary",
  "rewardChoiceArea",
  "rewardShopButton",
  "rewardRepairButton",
  "rewardContinueButton",
] as const;

type PageElements = Record<(typeof ids)[number], HTMLElement>;

export const page = {} as PageElements;

/** Looks up all elements. Throws if one is missing. */
export function findPageElements(): void {
  for (const id of ids) {
    const element = document.getElementById(id);
    if (!element) throw new Error(`The page has no element "${id}".`);
    page[id] = element;
  }
}

/** Sets an element's text. Does nothing if it hasn't changed, to avoid a new layout. */
export function setHudText(element: HTMLElement | null | undefined, text: string): void {
  if (element && element.textContent !== text) element.textContent = text;
}

/** Hides or shows a part of the cockpit. Setting `hidden` would compute the whole cockpit's styles again each time. */
export function setHidden(element: HTMLElement, isHidden: boolean): void {
  if (element.hidden !== isHidden) element.hidden = isHidden;
}

export function setShown(element: HTMLElement | null | undefined, shown: boolean): void {
  element?.classList.toggle("hidden", !shown);
}
