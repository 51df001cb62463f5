/** Feedback for a perfect dodge: a floating text, a flash at the screen's edges and a chime. */

import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { playSfx } from "../../engine/audio/plain-sounds";
import type { SoundLayer } from "../../engine/audio/synth";
import { flashScreen } from "../../engine/effects/screen-flash";

const LIGHT = "#49f5ff";
const EDGE_LIGHT = "radial-gradient(ellipse at center, transparent 45%, rgb(73 245 255 / 0.28) 100%)";

/** Two rising tones, the second higher than the first. */
const CHIME = [
  { from: 880, delay: 0 },
  { from: 1320, delay: 0.07 },
].map(
  ({ from, delay }): SoundLayer => ({
    source: "triangle",
    pitch: { from, to: 1.5 * from },
    glide: 0.16,
    volume: 0.07,
    delay,
    attack: 0.015,
    duration: 0.22,
    silence: 0.0001,
  }),
);

on("perfectDodge", (coins) => {
  ops.showPop("dodge", (sum) => (sum > 0 ? `PERFECT DODGE +${sum}` : "DODGE!"), coins, LIGHT);
  if (coins === 0) return;
  flashScreen("dvDodgeFlash", EDGE_LIGHT, 1, 380);
  playSfx(CHIME);
});
