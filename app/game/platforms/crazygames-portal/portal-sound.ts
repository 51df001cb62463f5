/** The portal's mute, and the silence under its ads: both win over the pilot's own volume. */

import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import { applyMasterVolume } from "../../engine/audio/buses";
import { kit, log, portal } from "./kit";

const { state } = portal;

/** At once: a level that glides down would still be heard. */
function holdSilence(): void {
  const gain = stage.masterGainNode?.gain;
  if (!gain || !(state.sdkMuted || state.adMuted)) return;
  gain.cancelScheduledValues(0);
  gain.value = 0;
}

on("volumeChanged", holdSilence);

export function muteForAd(isOn: boolean): void {
  state.adMuted = isOn;
  applyMasterVolume();
}

/** Takes over the portal's setting. */
export function followMute(): void {
  const isMuted = Boolean(kit().game?.settings?.muteAudio);
  if (isMuted === state.sdkMuted) return;
  state.sdkMuted = isMuted;
  log(`muteAudio ${isMuted}`);
  applyMasterVolume();
}
