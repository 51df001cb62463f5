/** Whether the pilot flies by keys, by thumbs or with a pad: what is taught and advised names what is in hand. */
import { services } from "../services";

export type InputDevice = "keys" | "touch" | "pad";

export function inputDevice(): InputDevice {
  if (services.virizaGamepad?.usingPad()) return "pad";
  return document.documentElement.classList.contains("viriza-touch-game") ? "touch" : "keys";
}

/** The place of the salvo's key, outside those that the pilot can change. The card of its unlock names it, too. */
export const SALVO_CODE = "KeyF";

/** What to press for an action, in the middle of a sentence. */
export function keyFor(action: "dash" | "ability"): string {
  if (inputDevice() === "touch") return action === "dash" ? "the Dash button" : "the ability button";
  return services.VirizaControlsV107?.label(action) ?? "Space";
}
