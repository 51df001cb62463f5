/** What the pilot sees and hears of a perfect dodge: a word, a flash at the screen's edge and a chime. */

import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import type { Layer } from "../../engine/audio/layers";
import { playEffect } from "../../engine/audio/plain-sounds";
import { flashScreen } from "../../engine/effects/screen-flash";

const LIGHT = "#49f5ff";
const EDGE_LIGHT = "radial-gradient(ellipse at center, transparent 45%, rgb(73 245 255 / 0.28) 100%)";

/** Two tones that rise, the second above the first. */
const CHIME = [
  { from: 880, delay: 0 },
  { from: 1320, delay: 0.07 },
].map(
  ({ from, delay }): Layer => ({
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
  playEffect(CHIME);
});
