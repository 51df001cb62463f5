/** Adds missing browser features. Many iPhones that are still in use can't be updated beyond iOS 16. */
export function fillInForOlderBrowsers(): void {
  Element.prototype.checkVisibility ??= function (this: Element, options) {
    if (this.getClientRects().length === 0) return false;
    return !options?.visibilityProperty || getComputedStyle(this).visibility === "visible";
  };
  URL.canParse ??= (url, base) => {
    try {
      return Boolean(new URL(url, base));
    } catch {
      return false;
    }
  };
}
