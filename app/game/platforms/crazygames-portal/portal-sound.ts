/** Mutes the game when the portal asks for it and during ads, whatever the player's own volume is. */

import { on } from "../../core/moments";
import { stage } from "../../core/state/stage";
import { applyMasterVolume } from "../../engine/audio/buses";
import { getSdk, log, portal } from "./sdk";

const { state } = portal;

/** Mutes at once. Fading out would still be heard. */
function muteIfNeeded(): void {
  const gain = stage.masterGainNode?.gain;
  if (!gain || !(state.sdkMuted || state.adMuted)) return;
  gain.cancelScheduledValues(0);
  gain.value = 0;
}

on("volumeChanged", muteIfNeeded);

export function muteForAd(isOn: boolean): void {
  state.adMuted = isOn;
  applyMasterVolume();
}

/** Applies the portal's mute setting. */
export function applyPortalMute(): void {
  const isMuted = Boolean(getSdk().game?.settings?.muteAudio);
  if (isMuted === state.sdkMuted) return;
  state.sdkMuted = isMuted;
  log(`muteAudio ${isMuted}`);
  applyMasterVolume();
}
