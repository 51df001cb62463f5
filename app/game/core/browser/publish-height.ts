/**
 * Keeps a CSS variable at the height of an element, in window pixels, so that the style sheets can make room for it.
 * The variable is set on `target`, and everything inside it can use it.
 */
export function publishHeight(element: HTMLElement, variable: `--${string}`, target: HTMLElement): void {
  const update = () => target.style.setProperty(variable, `${element.getBoundingClientRect().height}px`);
  new ResizeObserver(update).observe(element);
}
