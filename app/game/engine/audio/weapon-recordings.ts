/** The recorded shots of the guns: loaded once, and played a little different each time. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import { vary } from "./noise";
import { loadAudioBuffer } from "./sound-files";
import { weaponBus } from "./weapon-bus";
import { WEAPON_IDS } from "./weapon-shots.data";

/** Phones play no more at once. */
const MOST_ON_PHONES = 3;

/** By weapon; one that could not be loaded is missing, and its gun is drawn instead. */
export const recordings: Record<string, AudioBuffer> = {};
/** Where each recording begins to be heard, in seconds: compressed files start with silence, and a gun must answer at once. */
const beginnings = new Map<AudioBuffer, number>();
let playing = 0;
let loading: Promise<void> | undefined;

/** Loads all recordings; only the first call does. */
export function loadRecordings(context: BaseAudioContext): Promise<void> {
  loading ??= Promise.all(
    WEAPON_IDS.map((id) =>
      loadAudioBuffer(`assets/sounds/weapons/${id}.mp3`, context).then(
        (recording) => {
          recordings[id] = recording;
          beginnings.set(recording, beginningOf(recording));
        },
        () => {},
      ),
    ),
  ).then(() => {});
  return loading;
}

/** Plain loops: nine recordings have a million samples, and the game runs meanwhile. */
function beginningOf(recording: AudioBuffer): number {
  const samples = recording.getChannelData(0);
  let loudest = 0;
  for (let i = 0; i < samples.length; i++) loudest = Math.max(loudest, Math.abs(samples[i] as number));
  let first = 0;
  while (Math.abs(samples[first] ?? 1) <= 0.02 * loudest) first++;
  return first < samples.length ? first / recording.sampleRate : 0;
}

on("soundsWanted", () => {
  if (stage.audioContext) loadRecordings(stage.audioContext);
});

/** Plays a weapon's recording into an output; false when there is none. */
export function playRecording(id: string, output: AudioNode, at: number, level: number): boolean {
  const buffer = recordings[id];
  if (!buffer) return false;
  const isLite = runtimeProfile.isMobile;
  if (isLite && playing >= MOST_ON_PHONES) return true;

  const { context } = output;
  const source = new AudioBufferSourceNode(context, { buffer, playbackRate: vary(0.955, 1.045) });
  let last: AudioNode = source.connect(new GainNode(context, { gain: level }));
  if (!isLite) last = last.connect(new StereoPannerNode(context, { pan: vary(-0.12, 0.12) }));
  last.connect(weaponBus(output).recordings);
  source.start(at, beginnings.get(buffer));
  playing++;
  source.onended = () => {
    playing--;
    last.disconnect();
  };
  return true;
}
