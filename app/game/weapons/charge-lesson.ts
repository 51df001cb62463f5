/** Nobody finds a held shot by chance: a pilot who flies the Rail Lance is told of it, until he has let one go. */
import { after, ops } from "../core/operations";
import { services } from "../core/services";
import { shootingPrefs } from "./shooting-prefs";

let isTold = false;

function howToHold(): string {
  if (services.virizaGamepad?.usingPad()) return "Hold the right trigger";
  const isTouch = document.documentElement.classList.contains("viriza-touch-game");
  return isTouch ? "Hold a finger on the sky" : "Hold the mouse button";
}

after("emitWeaponMuzzleEffect", "charge-lesson", (_, { id }) => {
  if (id !== "rail" || shootingPrefs.hasCharged || isTold) return;
  isTold = true;
  ops.showBanner({
    id: "railCharge",
    about: "hint",
    title: "Charged shot",
    text: `${howToHold()} to gather force, and let go.`,
    ms: 5000,
    isTrue: () => !shootingPrefs.hasCharged,
    onEnd: (wasRead) => {
      isTold = wasRead;
    },
  });
});
