/** The banner that announces a boss, its phases and its end. */
import { html, render } from "lit-html";
import { define } from "../core/operations";

/** What sets a banner apart from an ordinary one. */
export interface BannerStyle {
  /** "victory" after a boss's death; else it is a warning. */
  tone?: "victory";
  /** A last, smaller line. */
  note?: string;
  /** Milliseconds that it shows. */
  ms?: number;
}

declare module "../core/operations" {
  interface Operations {
    /** Shows a title over a line of text; a later banner takes its place. */
    showBossBanner(title: string, subtitle?: string, style?: BannerStyle): void;
  }
}

const SHOWN_MS = 1800;

let element: HTMLElement | null = null;
let hideTimer = 0;

define("showBossBanner", (title, subtitle = "", { tone, note, ms = SHOWN_MS } = {}) => {
  if (!element) {
    element = document.createElement("div");
    element.id = "virizaBossPhaseBanner";
    element.role = "status";
    document.body.append(element);
  }
  render(html`<b>${title}</b>${subtitle}${note ? html`<small>${note}</small>` : ""}`, element);
  element.classList.toggle("victory", tone === "victory");
  element.classList.add("visible");
  clearTimeout(hideTimer);
  hideTimer = window.setTimeout(() => element?.classList.remove("visible"), ms);
});
