/** What is seen and heard of a held shot: light runs together at the gun's mouth, and a tone climbs until it is full. */
import { Vector3 } from "three";
import { on } from "../../core/moments";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import type { Layer } from "../../engine/audio/layers";
import { playEffect } from "../../engine/audio/plain-sounds";
import { flash, sparks } from "../../engine/effects/flashes";
import { draw, face } from "../../engine/effects/lights";
import { effectTime } from "../../engine/effects/timed-effects";
import { lastShot } from "./last-shot";

const BLUE = 0x9fc4ff;
const WHITE = 0xffffff;
/** The tone climbs in so many notes. */
const NOTES = 8;
const MOTES = 6;
/** How long a mote is on its way to the gun, and how far away it appears. */
const MOTE_MS = 420;
const MOTE_REACH = 2;

/** Plays what belongs between two charges; it needs no end, and is silent where the fight stands. */
export function hearCharge(from: number, to: number): void {
  if (from < 1 && to === 1) playEffect(FULL);
  else if (Math.floor(from * NOTES) < Math.floor(to * NOTES)) playEffect([note(to)]);
}

const note = (charge: number): Layer => ({
  source: "triangle",
  pitch: { from: 180 * 5 ** charge, to: 215 * 5 ** charge },
  volume: 0.02 + 0.03 * charge,
  attack: 0.05,
  duration: 0.26,
});

const FULL: readonly Layer[] = [
  { source: "sine", pitch: { from: 1560 }, volume: 0.08, attack: 0.005, duration: 0.45 },
  { source: "triangle", pitch: { from: 2340 }, volume: 0.03, delay: 0.05, attack: 0.005, duration: 0.4 },
];

const mouth = new Vector3();
const mote = new Vector3();

/** Where the charge gathers; null without a gun that can be seen. */
function findMouth(): Vector3 | null {
  const place = services.VirizaTurret?.nextMuzzle();
  if (!place) return null;
  // A little above the barrel, or the hull would hide half of it.
  mouth.copy(place).y += 0.3;
  return mouth;
}

// Inside the layer that moves the ship to where it is drawn.
on("draw", () => {
  const { charge, chargeTarget } = lastShot;
  if (charge === 0 || !run.gameRunning || !findMouth()) return;
  const time = effectTime();
  const isFull = charge === 1;
  const color = isFull ? WHITE : BLUE;
  const size = 1 + 0.12 * Math.sin(0.05 * time);
  face("glow", mouth, (0.5 + 0.9 * charge) * size, color, 0.4 + 0.6 * charge);
  face("flare", mouth, (0.9 + 1.7 * charge) * size, color, 0.5 + 0.5 * charge);
  for (let i = 0; i < MOTES; i++) {
    const way = (time / MOTE_MS + i / MOTES) % 1;
    const angle = i * 2.4 + Math.floor(time / MOTE_MS + i / MOTES);
    const reach = MOTE_REACH * (1 - way);
    mote.set(mouth.x + Math.cos(angle) * reach, mouth.y + 0.4 * reach, mouth.z + Math.sin(angle) * reach);
    face("glow", mote, 0.16 + 0.16 * charge, BLUE, way);
  }
  if (chargeTarget) draw("beam", mouth, chargeTarget.mesh.position, 0.09, color, 0.15 + 0.5 * charge ** 2, 0.6);
});

export function showRelease(charge: number): void {
  playEffect([
    { source: "sine", pitch: { from: 190, to: 38 }, volume: 0.05 + 0.16 * charge, duration: 0.3 + 0.3 * charge },
    {
      source: "white",
      filter: { type: "bandpass", from: 3200, to: 500, q: 1.2 },
      volume: 0.09 * charge,
      duration: 0.35,
    },
  ]);
  if (!findMouth()) return;
  flash(mouth, BLUE, 1.2 + 2.2 * charge, 160 + 160 * charge);
  sparks(mouth, WHITE, Math.round(10 * charge), 6, 350);
}
