/**
 * The banner at the bottom of the window that tells the player about a new version, with buttons if there is a choice.
 */
import { html, render } from "lit-html";
import { publishHeight } from "../core/browser/publish-height";

let banner: HTMLElement | undefined;

export interface BannerAction {
  label: string;
  act(): void;
}

/** The first action is highlighted. */
export function showUpdateBanner(lead: string, text: string, actions: readonly BannerAction[] = []): void {
  if (!banner) {
    banner = Object.assign(document.createElement("div"), { id: "dvUpd", role: "status" });
    publishHeight(banner, "--update-height", document.documentElement);
  }
  if (!banner.isConnected) document.body.append(banner);
  render(
    html`<p><b>${lead}</b> ${text}</p>
      ${actions.map(
        ({ label, act }, at) =>
          html`<button type="button" class="dv-btn ${at === 0 ? "primary" : ""}" @click=${act}>${label}</button>`,
      )}`,
    banner,
  );
}

export function hideUpdateBanner(): void {
  banner?.remove();
}
