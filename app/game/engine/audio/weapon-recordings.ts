/** Recorded weapon shots: loaded once, and played with slight random variations. */

import { runtimeProfile } from "../../core/browser/runtime-profile";
import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import { WEAPON_IDS } from "../../core/tables";
import { vary } from "./noise";
import { loadAudioBuffer } from "./sound-files";
import { weaponBus } from "./weapon-bus";

/** Maximum recordings that play at once on phones. */
const MAX_ON_PHONES = 3;

/** By weapon. A weapon whose file failed to load is missing here, and its shots are synthesized. */
export const recordings: Record<string, AudioBuffer> = {};
/** Start of the audible part, in seconds. Compressed files begin with silence, which would delay the shot. */
const onsets = new Map<AudioBuffer, number>();
let playing = 0;
let loading: Promise<void> | undefined;

/** Loads all recordings. Later calls return the same promise. */
export function loadRecordings(context: BaseAudioContext): Promise<void> {
  loading ??= Promise.all(
    WEAPON_IDS.map((id) =>
      loadAudioBuffer(`assets/sounds/weapons/${id}.mp3`, context).then(
        (recording) => {
          recordings[id] = recording;
          onsets.set(recording, findOnset(recording));
        },
        () => {},
      ),
    ),
  ).then(() => {});
  return loading;
}

/** Uses plain loops for speed: the recordings have a million samples, and the game is running. */
function findOnset(recording: AudioBuffer): number {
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

/** Plays a weapon's recording; false if it isn't loaded. On phones, shots over the limit are skipped. */
export function playRecording(id: string, output: AudioNode, at: number, level: number): boolean {
  const buffer = recordings[id];
  if (!buffer) return false;
  const isLite = runtimeProfile.isMobile;
  if (isLite && playing >= MAX_ON_PHONES) return true;

  const { context } = output;
  const source = new AudioBufferSourceNode(context, { buffer, playbackRate: vary(0.955, 1.045) });
  let last: AudioNode = source.connect(new GainNode(context, { gain: level }));
  if (!isLite) last = last.connect(new StereoPannerNode(context, { pan: vary(-0.12, 0.12) }));
  last.connect(weaponBus(output).recordings);
  source.start(at, onsets.get(buffer));
  playing++;
  source.onended = () => {
    playing--;
    last.disconnect();
  };
  return true;
}
