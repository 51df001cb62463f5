/** Which input device the player uses, so that hints can name the right buttons. */
import { services } from "../services";

export type InputDevice = "keys" | "touch" | "pad";

export function inputDevice(): InputDevice {
  if (services.virizaGamepad?.usingPad()) return "pad";
  return document.documentElement.classList.contains("viriza-touch-game") ? "touch" : "keys";
}

/** The key of the missile salvo. Players can't change it, and the text that unlocks it (unlocks.data.ts) names it. */
export const SALVO_CODE = "KeyF";

/** The key or button for an action, for use in the middle of a sentence. */
export function keyFor(action: "dash" | "ability"): string {
  if (inputDevice() === "touch") return action === "dash" ? "the Dash button" : "the ability button";
  return services.VirizaControlsV107?.label(action) ?? "Space";
}
