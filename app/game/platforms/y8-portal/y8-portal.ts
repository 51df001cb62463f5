/** The adapter for the Y8 portal: ads that pay coins, and signing in with a Y8 account. */
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { publish } from "../../core/services";
import { runAd } from "./ads";
import { startMenuUpdates } from "./rewards";
import { config, sdk, startSdk } from "./sdk";
import { drawSignIn, signIn, updateUser } from "./y8-sign-in";
import "../../../styles/y8.css";
import "./interstitial-ads";

declare module "../../core/services" {
  interface Services {
    /** The Y8 portal. Only in its build. */
    virizaY8: {
      config: typeof config;
      /** The portal's SDK has loaded. */
      readonly ready: boolean;
      runAd: typeof runAd;
      signIn: typeof signIn;
      /** Signs in with Y8. A guest keeps the progress. */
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
  startMenuUpdates();
  startSdk(updateUser, () => ops.renderMenus());
});

// Not earlier: the button stands next to the guest button, which must exist.
on("bootEnded", drawSignIn);
