/** Links to the website's other pages. They only show on the game's own website, where this page is the front page. */
import { html, render, type TemplateResult } from "lit-html";
import { on } from "../core/moments";
import { wrap } from "../core/operations";
import { isApp, isWebsite } from "./website";

const LINKS = [
  ["Download apps", "/download"],
  ["Forum", "/forum/"],
  ["Privacy", "/privacy"],
] as const;

const isShown = () => isWebsite(location) && !isApp();

const links = (): TemplateResult =>
  html`<p class="dv-site-links">
    ${LINKS.map(([label, path]) => html`<a href=${path} target="_blank" rel="noopener">${label}</a>`)}
  </p>`;

wrap("menuFrame", "site-links", (next) => (place) => {
  return place === "navigation" && isShown() ? [...next(place), links()] : next(place);
});

on("ready", () => {
  const card = document.querySelector<HTMLElement>(".dv-login-card");
  if (card && isShown()) render(links(), card.appendChild(document.createElement("footer")));
});
