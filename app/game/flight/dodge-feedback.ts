/** What the pilot sees and hears of a perfect dodge: a word, a flash at the screen's edge and a chime. */
import { after, ops } from "../core/operations";
import { progress } from "../core/progress";
import { getAudioOutput } from "../core/sound-outputs";
import { stage } from "../core/stage";

const EDGE_LIGHT = "radial-gradient(ellipse at center, transparent 45%, rgb(73 245 255 / 0.28) 100%)";

// Runs once the reward has been worked out. With 0 coins the word "DODGE!" still rises, but the
// flash and the chime are left out.
after("rewardPerfectDodge", "flight", (coins) => {
  showDodgeText(coins > 0 ? `PERFECT DODGE +${coins}` : "DODGE!");
  if (coins === 0) return;
  ops.flashScreen("dvDodgeFlash", EDGE_LIGHT, 1, 380);
  playChime();
});

function showDodgeText(text: string): void {
  const label = document.createElement("div");
  label.className = "dv-dodge-text";
  label.textContent = text;
  document.body.append(label);
  setTimeout(() => label.remove(), 1000);
}

function playChime(): void {
  const audio = stage.audioContext;
  const output = getAudioOutput();
  // Tones are scheduled against the context's own clock, which stands still unless it is running,
  // so without this check they would pile up and sound together on resuming.
  if (!audio || !output || audio.state !== "running" || progress.muted) return;
  for (const { frequency, delay } of [
    { frequency: 880, delay: 0 },
    { frequency: 1320, delay: 0.07 },
  ]) {
    const start = audio.currentTime + delay;
    const tone = new OscillatorNode(audio, { type: "triangle", frequency });
    tone.frequency.setValueAtTime(frequency, start);
    // The first tone glides from 880 to 1320 Hz, the pitch at which the second sets in.
    tone.frequency.exponentialRampToValueAtTime(frequency * 1.5, start + 0.16);
    // An exponential ramp can neither start from nor reach 0, so 0.0001 serves as silence.
    const gain = new GainNode(audio, { gain: 0.0001 });
    gain.gain.setValueAtTime(0.0001, start);
    gain.gain.exponentialRampToValueAtTime(0.07, start + 0.015);
    gain.gain.exponentialRampToValueAtTime(0.0001, start + 0.22);
    tone.connect(gain).connect(output);
    tone.start(start);
    tone.stop(start + 0.25);
  }
}
