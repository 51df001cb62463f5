/** The launch countdown, which starts everybody's run at the same time. */
import { html, render } from "lit-html";
import { dismissTopDialog } from "../../core/browser/dialogs";
import { ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { startGameFromMenu } from "../../progression/run/start-run";
import { isCampaignRun } from "../rooms/online-client";
import { modeLabel } from "./modes.data";
import { serviceNow, setServiceTime, squad } from "./squad";

const TICK_MS = 100;

let screen: HTMLElement | undefined;
let timer = 0;

function createScreen(): HTMLElement {
  const element = document.createElement("div");
  element.id = "coopCountdown";
  element.setAttribute("role", "status");
  document.body.append(element);
  return element;
}

export function stopCountdown(): void {
  clearInterval(timer);
  screen?.classList.remove("show");
}

/**
 * Counts down to the time `at` of the service's clock, and then starts the run, unless the pilot flies with the squad
 * already. A run alone, such as the training, ends with it.
 */
export function startCountdown(at: number, serverTime: number): void {
  setServiceTime(serverTime);
  clearInterval(timer);
  screen ??= createScreen();
  let shown = 0;
  const tick = () => {
    const seconds = Math.ceil((at - serviceNow()) / 1000);
    const isFlying = isCampaignRun();
    if (seconds !== shown && !isFlying) dismissTopDialog(); // it would cover the countdown and then the fight
    if (seconds <= 0 || isFlying) {
      stopCountdown();
      if (!run.gameRunning) startGameFromMenu();
      else if (!isFlying) ops.startGame();
    } else if (seconds !== shown) {
      shown = seconds;
      screen?.classList.add("show");
      render(html`<span>${modeLabel(squad.mode)}</span><b>${seconds}</b>`, screen as HTMLElement);
      screen?.lastElementChild?.animate(
        [
          { scale: 1.6, opacity: 0 },
          { scale: 1, opacity: 1 },
        ],
        300,
      );
      playUiSound("select");
    }
  };
  timer = window.setInterval(tick, TICK_MS);
  tick();
}
