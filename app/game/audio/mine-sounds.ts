/** A deck mine goes off: a recorded impact over a burst, a falling pitch and a low tone. */
import { after, define } from "../core/operations";
import { getAudioOutput } from "../core/sound-outputs";
import { stage } from "../core/stage";
import { HAZARD_IMPACT_SOUND_PATHS } from "../core/tables";
import { audibleContext } from "./context";
import { vary } from "./noise";
import { noiseBurst, pitchDrop, plainTone, playEffect } from "./plain-sounds";
import { loadSound } from "./sound-files";

declare module "../core/operations" {
  interface Operations {
    /** A mine goes off; 1 is full force. */
    playGroundHazardImpact(type: string, power?: number): void;
  }
}

/** What has arrived so far; a missing file leaves the list shorter. */
const impacts: AudioBuffer[] = [];

after("loadGameAudioAssets", "combat-sounds", () => {
  const context = stage.audioContext;
  if (!context) return;
  for (const path of HAZARD_IMPACT_SOUND_PATHS) {
    loadSound(path, context).then(
      (impact) => impacts.push(impact),
      () => {},
    );
  }
});

define("playGroundHazardImpact", (type, power = 1) => {
  const volume = 0.14 * power;
  if (type === "gravitySaw") {
    playImpact(power, 1.12);
    playEffect([noiseBurst(0.2, 0.18 * power, 1800, "bandpass"), pitchDrop(520, 90, 0.24, volume, "square")]);
    playEffect([plainTone(155, 0.18 * power)]);
  } else {
    playImpact(power, 0.92);
    playEffect([noiseBurst(0.28, 0.18 * power, 720), pitchDrop(240, 48, 0.24, volume)]);
    playEffect([plainTone(72, 0.18 * power)]);
  }
});

/** Plays one of the recorded impacts; force makes it louder and brighter. */
function playImpact(power: number, rate: number): void {
  const context = audibleContext();
  const output = getAudioOutput();
  const buffer = impacts[Math.floor(vary(0, impacts.length))];
  if (!context || !output || !buffer) return;
  const now = context.currentTime;
  const end = now + Math.min(0.75, buffer.duration);
  const source = new AudioBufferSourceNode(context, { buffer, playbackRate: rate * vary(0.88, 1.08) });
  const filter = new BiquadFilterNode(context, { frequency: 620 + 850 * power });
  const volume = new GainNode(context);
  volume.gain.setValueAtTime(Math.min(0.42, 0.16 + 0.14 * power), now);
  volume.gain.exponentialRampToValueAtTime(0.001, end);
  source.connect(filter).connect(volume).connect(output);
  source.start(now);
  source.stop(end);
  source.onended = () => volume.disconnect();
}
