/** Effects of a charging shot: light gathers at the muzzle, and a tone rises until the charge is full. */
import { Vector3 } from "three";
import { on } from "../../core/moments";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { playSfx } from "../../engine/audio/plain-sounds";
import type { SoundLayer } from "../../engine/audio/synth";
import { flash, sparks } from "../../engine/effects/flashes";
import { drawBeam, drawBillboard } from "../../engine/effects/light-shapes";
import { effectTime } from "../../engine/effects/timed-effects";
import { gunState } from "./gun-state";

const BLUE = 0x9fc4ff;
const WHITE = 0xffffff;
/** The tone rises in this many notes. */
const NOTES = 8;
/** Specks of light that fly to the muzzle: their number, and the duration and length of their flight. */
const MOTES = 6;
const MOTE_MS = 420;
const MOTE_DISTANCE = 2;

/** Plays the next note if the charge has reached it. Single notes stop by themselves when the game is paused. */
export function playChargeSound(from: number, to: number): void {
  if (from < 1 && to === 1) playSfx(FULL);
  else if (Math.floor(from * NOTES) < Math.floor(to * NOTES)) playSfx([note(to)]);
}

const note = (charge: number): SoundLayer => ({
  source: "triangle",
  pitch: { from: 180 * 5 ** charge, to: 215 * 5 ** charge },
  volume: 0.02 + 0.03 * charge,
  attack: 0.05,
  duration: 0.26,
});

const FULL: readonly SoundLayer[] = [
  { source: "sine", pitch: { from: 1560 }, volume: 0.08, attack: 0.005, duration: 0.45 },
  { source: "triangle", pitch: { from: 2340 }, volume: 0.03, delay: 0.05, attack: 0.005, duration: 0.4 },
];

const muzzle = new Vector3();
const mote = new Vector3();

/** Updates `muzzle`; false if the gun isn't visible. */
function updateMuzzle(): boolean {
  const position = services.VirizaTurret?.nextMuzzle();
  if (!position) return false;
  // A little above the barrel, or the hull would hide half of the light.
  muzzle.copy(position).y += 0.3;
  return true;
}

// The ship is at its interpolated position while this runs.
on("draw", () => {
  const { charge, chargeTarget } = gunState;
  if (charge === 0 || !run.gameRunning || !updateMuzzle()) return;
  const time = effectTime();
  const isFull = charge === 1;
  const color = isFull ? WHITE : BLUE;
  const size = 1 + 0.12 * Math.sin(0.05 * time);
  drawBillboard("glow", muzzle, (0.5 + 0.9 * charge) * size, color, 0.4 + 0.6 * charge);
  drawBillboard("flare", muzzle, (0.9 + 1.7 * charge) * size, color, 0.5 + 0.5 * charge);
  for (let i = 0; i < MOTES; i++) {
    const progress = (time / MOTE_MS + i / MOTES) % 1;
    const angle = i * 2.4 + Math.floor(time / MOTE_MS + i / MOTES);
    const distance = MOTE_DISTANCE * (1 - progress);
    mote.set(muzzle.x + Math.cos(angle) * distance, muzzle.y + 0.4 * distance, muzzle.z + Math.sin(angle) * distance);
    drawBillboard("glow", mote, 0.16 + 0.16 * charge, BLUE, progress);
  }
  if (chargeTarget) drawBeam("beam", muzzle, chargeTarget.mesh.position, 0.09, color, 0.15 + 0.5 * charge ** 2, 0.6);
});

export function showRelease(charge: number): void {
  playSfx([
    { source: "sine", pitch: { from: 190, to: 38 }, volume: 0.05 + 0.16 * charge, duration: 0.3 + 0.3 * charge },
    {
      source: "white",
      filter: { type: "bandpass", from: 3200, to: 500, q: 1.2 },
      volume: 0.09 * charge,
      duration: 0.35,
    },
  ]);
  if (!updateMuzzle()) return;
  flash(muzzle, BLUE, 1.2 + 2.2 * charge, 160 + 160 * charge);
  sparks(muzzle, WHITE, Math.round(10 * charge), 6, 350);
}
