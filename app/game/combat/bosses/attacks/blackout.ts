/** Blackout: everything goes dark except for a circle around the player's ship, while a strike is on its way. */
import { Vector3 } from "three";
import { getViewportSize } from "../../../core/browser/runtime-profile";
import type { EnemyRecord } from "../../../core/state/records";
import { stage } from "../../../core/state/stage";
import { SHIP_SEEN_HEIGHT } from "../../../core/tables/constants";
import { ageOf, attackClock, banner } from "./kit";
import { type BossAttack, register } from "./registry";
import { startStrike } from "./strike";

interface Blackout extends BossAttack {
  /** In ms. */
  dur: number;
}

/** The light starts to come back this long before the end. */
const FADE_MS = 600;

let veil: HTMLElement | undefined;
const spot = new Vector3();

function createVeil(): HTMLElement {
  const element = document.createElement("div");
  element.id = "sigVeil";
  element.ariaHidden = "true";
  document.body.append(element);
  return element;
}

register<Blackout>("darkness", {
  start(boss: EnemyRecord) {
    veil ??= createVeil();
    const strike = startStrike(boss);
    banner("Warning", "Blackout", "#8c7dff", 1600);
    const blackout: Blackout = { kind: "darkness", boss, t0: attackClock.now, dur: 6500 };
    return [blackout, strike];
  },

  step(blackout) {
    const { dur: durationMs } = blackout;
    const age = ageOf(blackout);
    const { width, height } = getViewportSize();
    spot.copy(stage.player.position).setY(SHIP_SEEN_HEIGHT).project(stage.camera);
    const x = Math.round(((spot.x + 1) / 2) * width);
    const y = Math.round(((1 - spot.y) / 2) * height);
    // The veil is larger than the page and only moves, so the browser never has to repaint it.
    if (veil) veil.style.translate = `${x}px ${y}px`;
    veil?.classList.toggle("on", age < durationMs - FADE_MS);
    return age > durationMs;
  },

  cleanup() {
    veil?.classList.remove("on");
  },
});
