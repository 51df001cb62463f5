/**
 * Donations: a heart button in the menu's top bar and a card on the Play page. Portals and the Android app don't allow
 * payment links.
 */
import { html, type TemplateResult } from "lit-html";
import { isPortal } from "../core/browser/build-kind";
import { DONATION_PAGE } from "../core/browser/service-address";
import { wrap } from "../core/operations";
import { publish } from "../core/services";
import { playUiSound } from "../engine/audio/interface-sounds";
import { platform } from "./statistics/device";

declare module "../core/services" {
  interface Services {
    virizaDonate: {
      url: string;
      /** Opens the donation page outside the game. */
      open(): void;
    };
  }
}

const isShown = () => DONATION_PAGE.startsWith("https://") && !isPortal() && platform() !== "android-app";

/** Opens the donation page without a referrer and without access to this window. */
function openDonationPage(): void {
  playUiSound("click");
  if (globalThis.virizaShell) {
    globalThis.virizaShell.openExternal(DONATION_PAGE);
    return;
  }
  // `window.open` with "noopener" doesn't tell whether the tab was blocked. So this opens an empty tab, removes its
  // access to this window, and then follows a link in it.
  const tab = window.open("", "_blank");
  if (!tab) {
    (window.top ?? window).location.href = DONATION_PAGE;
    return;
  }
  tab.opener = null;
  const link = tab.document.createElement("a");
  link.href = DONATION_PAGE;
  link.rel = "noreferrer";
  tab.document.body.append(link);
  link.click();
}

const donateButton = (): TemplateResult =>
  html`<button type="button" class="dv-btn dv-donate" title="Support Kalvion on the storefront" @click=${openDonationPage}>
    <svg class="dv-ico" viewBox="0 0 24 24" aria-hidden="true">
      <path d="M12 20.5C5.5 15.8 3 12.3 3 8.8 3 6 5.1 4 7.6 4 9.4 4 11 5 12 6.7 13 5 14.6 4 16.4 4 18.9 4 21 6 21 8.8c0 3.5-2.5 7-9 11.7z" />
    </svg>
    <span>Donate now</span>
  </button>`;

const card = (): TemplateResult =>
  html`<section class="dv-donate-card">
    <div>
      <h3>Enjoying Kalvion?</h3>
      <p>
        It is made by one developer and free to play. A donation of any amount at the storefront helps keep the servers
        running.
      </p>
    </div>
    ${donateButton()}
  </section>`;

wrap("menuFrame", "donation", (next) => (place) => {
  return place === "top" && isShown() ? [donateButton(), ...next(place)] : next(place);
});
wrap("menuCards", "donation", (next) => (page) => {
  return page === "play" && isShown() ? [...next(page), card()] : next(page);
});

publish("virizaDonate", { url: DONATION_PAGE, open: openDonationPage });
