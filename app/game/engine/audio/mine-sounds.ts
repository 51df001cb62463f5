/** A deck mine goes off: a recorded impact over a burst, a falling pitch and a low tone. */

import { exposeToConsole } from "../../core/console-names";
import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import { HAZARD_IMPACT_SOUND_PATHS } from "../../core/tables";
import { playKept } from "./kept-sounds";
import type { Layer } from "./layers";
import { vary } from "./noise";
import { noiseBurst, pitchDrop, plainTone, playEffect } from "./plain-sounds";
import { loadAudioBuffer } from "./sound-files";

/** What has arrived so far; a missing file leaves the list shorter. */
const impacts: AudioBuffer[] = [];

on("soundsWanted", () => {
  const context = stage.audioContext;
  if (!context) return;
  for (const path of HAZARD_IMPACT_SOUND_PATHS) {
    loadAudioBuffer(path, context).then(
      (impact) => impacts.push(impact),
      () => {},
    );
  }
});

/** A mine goes off; 1 is full force. */
export function playGroundHazardImpact(type: string, power = 1): void {
  const isSaw = type === "gravitySaw";
  playEffect(recordedImpact(power, isSaw ? 1.12 : 0.92));
  playKept(`mine ${isSaw} ${power}`, () => (isSaw ? sawBreaks(power) : mineBlast(power)));
}

function sawBreaks(power: number): Layer[] {
  return [
    noiseBurst(0.2, 0.18 * power, 1800, "bandpass"),
    pitchDrop(520, 90, 0.24, 0.14 * power, "square"),
    plainTone(155, 0.18 * power),
  ];
}

function mineBlast(power: number): Layer[] {
  return [noiseBurst(0.28, 0.18 * power, 720), pitchDrop(240, 48, 0.24, 0.14 * power), plainTone(72, 0.18 * power)];
}

/** One of the recordings that have arrived; force makes it louder and brighter. */
function recordedImpact(power: number, rate: number): Layer[] {
  const source = impacts[Math.floor(vary(0, impacts.length))];
  if (!source) return [];
  return [
    {
      source,
      rate: rate * vary(0.88, 1.08),
      filter: { type: "lowpass", from: 620 + 850 * power, q: 1 },
      volume: Math.min(0.42, 0.16 + 0.14 * power),
      duration: Math.min(0.75, source.duration),
    },
  ];
}

exposeToConsole({ playGroundHazardImpact });
