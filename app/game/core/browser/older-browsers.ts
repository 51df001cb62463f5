/** What the game leans on and older iPhones lack: those that stay at iOS 16 are still in many hands. */
export function fillInForOlderBrowsers(): void {
  Element.prototype.checkVisibility ??= function (this: Element, options) {
    if (this.getClientRects().length === 0) return false;
    return !options?.visibilityProperty || getComputedStyle(this).visibility === "visible";
  };
}
