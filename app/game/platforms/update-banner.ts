/** The line at the window's foot that tells of a new version, and asks what to do where the pilot has a say. */
import { html, render } from "lit-html";

let banner: HTMLElement | undefined;

export interface BannerAction {
  label: string;
  act(): void;
}

/** The first action is the one that the banner advises. */
export function showBanner(lead: string, text: string, actions: readonly BannerAction[] = []): void {
  banner ??= Object.assign(document.createElement("div"), { id: "dvUpd", role: "status" });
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

export function hideBanner(): void {
  banner?.remove();
}
