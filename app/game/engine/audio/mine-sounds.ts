/** The explosion of a deck mine: a recorded impact layered with a noise burst, a pitch drop and a low tone. */

import { exposeToConsole } from "../../core/console-names";
import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import { HAZARD_IMPACT_SOUND_PATHS } from "../../core/tables";
import { vary } from "./noise";
import { noiseBurst, pitchDrop, plainTone, playSfx } from "./plain-sounds";
import { playCached } from "./sound-cache";
import { loadAudioBuffer } from "./sound-files";
import type { SoundLayer } from "./synth";

/** The recordings loaded so far. Files that fail to load are left out. */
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

/** A mine explodes; power 1 is full force. */
export function playGroundHazardImpact(type: string, power = 1): void {
  const isSaw = type === "gravitySaw";
  playSfx(recordedImpact(power, isSaw ? 1.12 : 0.92));
  playCached(`mine ${isSaw} ${power}`, () => (isSaw ? sawBreaks(power) : mineBlast(power)));
}

function sawBreaks(power: number): SoundLayer[] {
  return [
    noiseBurst(0.2, 0.18 * power, 1800, "bandpass"),
    pitchDrop(520, 90, 0.24, 0.14 * power, "square"),
    plainTone(155, 0.18 * power),
  ];
}

function mineBlast(power: number): SoundLayer[] {
  return [noiseBurst(0.28, 0.18 * power, 720), pitchDrop(240, 48, 0.24, 0.14 * power), plainTone(72, 0.18 * power)];
}

/** A random recording, louder and brighter with more power; empty while none is loaded. */
function recordedImpact(power: number, rate: number): SoundLayer[] {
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
