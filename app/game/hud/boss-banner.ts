/** The banner that announces a boss and its phases. */
import { html, render } from "lit-html";
import { define } from "../core/operations";

declare module "../core/operations" {
  interface Operations {
    /** Shows a title over a line of text for 1.8 s; a later banner takes its place. */
    showBossBanner(title: string, subtitle?: string): void;
  }
}

const SHOWN_MS = 1800;

let element: HTMLElement | null = null;
let hideTimer = 0;

define("showBossBanner", (title, subtitle = "") => {
  if (!element) {
    element = document.createElement("div");
    element.id = "virizaBossPhaseBanner";
    document.body.append(element);
  }
  render(html`<b>${title}</b>${subtitle}`, element);
  element.classList.add("visible");
  clearTimeout(hideTimer);
  hideTimer = window.setTimeout(() => element?.classList.remove("visible"), SHOWN_MS);
});
