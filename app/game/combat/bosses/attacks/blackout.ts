/** Blackout: the lights go out but for a circle round the pilot's ship, and a strike falls in the dark. */
import { Vector3 } from "three";
import { getViewportSize } from "../../../core/browser/runtime-profile";
import type { EnemyRecord } from "../../../core/state/records";
import { stage } from "../../../core/state/stage";
import { SHIP_SEEN_HEIGHT } from "../../../core/tables/constants";
import { type BossAttack, register } from "./kinds";
import { attackClock, banner } from "./kit";
import { startStrike } from "./strike";

interface Blackout extends BossAttack {
  dur: number;
}

/** Milliseconds before the end at which the lights come back. */
const DAWN = 600;

let veil: HTMLElement | undefined;
const spot = new Vector3();

function openVeil(): HTMLElement {
  const element = document.createElement("div");
  element.id = "sigVeil";
  element.ariaHidden = "true";
  document.body.append(element);
  return element;
}

register<Blackout>("darkness", {
  start(boss: EnemyRecord) {
    veil ??= openVeil();
    const strike = startStrike(boss);
    banner("Warning", "Blackout", "#8c7dff", 1600);
    const blackout: Blackout = { kind: "darkness", boss, t0: attackClock.now, dur: 6500 };
    return [blackout, strike];
  },

  step({ t0, dur }) {
    const t = attackClock.now - t0;
    const { width, height } = getViewportSize();
    spot.copy(stage.player.position).setY(SHIP_SEEN_HEIGHT).project(stage.camera);
    const x = Math.round(((spot.x + 1) / 2) * width);
    const y = Math.round(((1 - spot.y) / 2) * height);
    // The veil is larger than the page and moves as a whole: nothing is painted anew.
    if (veil) veil.style.translate = `${x}px ${y}px`;
    veil?.classList.toggle("on", t < dur - DAWN);
    return t > dur;
  },

  cleanup() {
    veil?.classList.remove("on");
  },
});
