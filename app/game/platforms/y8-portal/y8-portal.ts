/** The Y8 portal: its ads bring coins, and its players sign in with their account there. */
import "../../../styles/y8.css";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { runAd } from "./ad-break";
import { config, sdk, startKit } from "./kit";
import { followMenuBox } from "./rewards";
import "./ads-on-the-way";
import { on } from "../../core/moments";
import { drawSignIn, noteUser, signIn } from "./y8-sign-in";

declare module "../../core/services" {
  interface Services {
    /** The Y8 portal, in its build only. */
    virizaY8: {
      config: typeof config;
      /** The portal's kit is there. */
      readonly ready: boolean;
      runAd: typeof runAd;
      signIn: typeof signIn;
      /** Signs in with Y8; a guest's progress comes along. */
      saveGuestProgress: typeof signIn;
    };
  }
}

globalThis.__virizaY8 = true;
publish("virizaY8", {
  config,
  get ready() {
    return sdk !== undefined;
  },
  runAd,
  signIn,
  saveGuestProgress: signIn,
});

on("ready", () => {
  document.documentElement.classList.add("dv-y8-build");
  followMenuBox();
  startKit(noteUser, () => ops.renderMenus());
});

// The account has put its own parts on the card by now.
on("bootEnded", drawSignIn);
