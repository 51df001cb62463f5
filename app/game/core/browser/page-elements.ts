/** The page's own elements, looked up once at start-up and read by their ids. */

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

export type PageElements = Record<(typeof ids)[number], HTMLElement>;

export const page = {} as PageElements;

/** Finds the elements; the page must provide every one of them. */
export function findPageElements(): void {
  for (const id of ids) {
    const element = document.getElementById(id);
    if (!element) throw new Error(`The page has no element "${id}".`);
    page[id] = element;
  }
}

/** Sets an element's text, touching the page only when it differs. */
export function setHudText(element: HTMLElement | null | undefined, text: string): void {
  if (element && element.textContent !== text) element.textContent = text;
}

/** Shows or hides an element of the page. */
export function setShown(element: HTMLElement | null | undefined, shown: boolean): void {
  element?.classList.toggle("hidden", !shown);
}
