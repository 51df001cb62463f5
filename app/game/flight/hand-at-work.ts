/** Whether the pilot flies by keys, by thumbs or with a pad: what is taught and advised names what is in hand. */
import { services } from "../core/services";
import type { ControlAction } from "./controls/actions.data";

export type Hand = "keys" | "touch" | "pad";

export function handAtWork(): Hand {
  if (services.virizaGamepad?.usingPad()) return "pad";
  return document.documentElement.classList.contains("viriza-touch-game") ? "touch" : "keys";
}

/** Buttons of a pad in the standard layout. */
const PAD_BUTTONS = { dash: "A", ability: "X" } as const;

/** What to press for an action, in the middle of a sentence. */
export function keyFor(action: keyof typeof PAD_BUTTONS & ControlAction): string {
  const hand = handAtWork();
  if (hand === "touch") return action === "dash" ? "the Dash button" : "the ability button";
  return hand === "pad" ? PAD_BUTTONS[action] : (services.VirizaControlsV107?.label(action) ?? "Space");
}
