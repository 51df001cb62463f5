/**
 * Writes into the cockpit's `data-open` attribute which of its parts are open and what covers it. The style sheets use
 * that instead of `:has()`, which would compute the whole cockpit's styles again whenever something in it changes.
 */
import { on } from "../../core/moments";

const PARTS = {
  boss: "#virizaV40Boss.active",
  chat: "#virizaGlobalChatOverlay.unfolded",
  checkpoint: "#rewardOverlay:not(.hidden)",
  coach: "#dvCoach:not([hidden])",
  "daily-result": "#dlyWin[open]",
  defeat: "#dvDeathScreen[open]",
  "mission-banner": "#missionBanner.visible",
  notices: "#virizaMegaToastWrap > .viriza-mega-toast",
  offer: "#prkOffer:not([hidden])",
  radio: "#dvRadio:not([hidden])",
  report: '#rewardOverlay[data-type="level"]:not(.hidden)',
  shop: "#cdPanel:not([hidden])",
};

let shown = "";

export function updateOpenParts(): void {
  let open = "";
  for (const name in PARTS) if (document.querySelector(PARTS[name as keyof typeof PARTS])) open += ` ${name}`;
  if (open === shown) return;
  shown = open;
  (document.getElementById("virizaV40Hud") as HTMLElement).dataset.open = open;
}

on("frame", updateOpenParts, { order: "last" });
