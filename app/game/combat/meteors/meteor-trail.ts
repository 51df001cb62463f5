/** The trail of a falling meteor: fire, smoke and sparks. */

import { exposeToConsole } from "../../core/console-names";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { jitter, randomBetween } from "../../core/values/random";
import { fireDensity } from "../../engine/effects/fire-density";
import { fire, smoke, sparks } from "./burning-particles";
import { animateBadge } from "./class-looks";

declare module "../../core/state/records" {
  interface VirizaVisual {
    /** When it last emitted particles. */
    trailedAt?: number;
    /** Fractions of particles that are still to be emitted: fire, smoke and sparks. */
    due: [number, number, number];
  }
}

/** A meteor that wasn't updated for a while doesn't emit all missed particles at once. */
const MAX_INTERVAL_MS = 80;
/** Fire, smoke and spark particles per second at full density. */
const RATES = [170, 55, 55] as const;

/** Updates a meteor's trail and badge. */
export function updateVirizaVisuals(meteor: VirizaRecord, now = 0): void {
  const visual = meteor.mesh.userData.virizaVisual as VirizaVisual | undefined;
  if (!visual) return;
  const seconds = Math.min(MAX_INTERVAL_MS, now - (visual.trailedAt ?? now - 16)) / 1000;
  visual.trailedAt = now;
  if (meteor.speed > 0) leaveTrail(meteor, visual, seconds);
  animateBadge(meteor, now);
}

function leaveTrail({ mesh, speed, drift }: VirizaRecord, { due, colours, size }: VirizaVisual, seconds: number): void {
  const density = fireDensity();
  const { x, y, z } = mesh.position;
  const radius = size * mesh.scale.x;
  const k = radius / 0.8;
  const pace = Math.hypot(speed, drift);
  // The direction opposite to its movement.
  const back = -drift / pace;
  const up = speed / pace;

  due[0] += seconds * RATES[0] * density;
  due[1] += density < 0.4 ? 0 : seconds * RATES[1] * density;
  due[2] += seconds * RATES[2] * density;
  for (; due[0] >= 1; due[0]--) {
    const s = randomBetween(2, 5);
    fire.emit(
      x + back * 0.5 * radius + jitter(0.9 * radius),
      y + up * 0.5 * radius + jitter(0.9 * radius),
      z + jitter(0.9 * radius),
      (back * s + jitter(1.2)) * k,
      (up * s + jitter(1.2)) * k,
      jitter(1.2) * k,
      randomBetween(0.35, 0.75),
      radius * randomBetween(0.45, 1.05),
      colours.fire,
    );
  }
  for (; due[1] >= 1; due[1]--) {
    const s = randomBetween(1, 2.5);
    smoke.emit(
      x + back * 1.2 * radius + jitter(radius),
      y + up * 1.2 * radius + jitter(radius),
      z + jitter(radius),
      (back * s + jitter(0.8)) * k,
      (up * s + jitter(0.8) + 0.6) * k,
      jitter(0.8) * k,
      randomBetween(0.9, 1.7),
      radius * randomBetween(0.7, 1.6),
      colours.smoke,
    );
  }
  for (; due[2] >= 1; due[2]--) {
    const s = randomBetween(3, 9);
    sparks.emit(
      x + jitter(radius),
      y + jitter(radius),
      z + jitter(radius),
      (back * s + jitter(4)) * k,
      (up * s + jitter(4)) * k,
      jitter(4) * k,
      randomBetween(0.35, 0.8),
      randomBetween(0.1, 0.2),
      colours.sparks,
    );
  }
}

exposeToConsole({ updateVirizaVisuals });
