/** Feedback for heavy impacts: hit stop, a flash at the screen's edges, camera shake and scorch marks on the deck. */

import { clock } from "../../core/loop/clock";
import { triggerHitStop } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { wrap } from "../../core/operations";
import { publish } from "../../core/services";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { shakeCamera } from "../../core/state/run";
import { effectsLevel } from "./effects-level";
import { emitEnergyRing, emitShockwave } from "./emitters";
import { marks, scorch } from "./scorch-marks";
import { flashScreen } from "./screen-flash";

/** Minor hit stops are skipped when the last hit stop was less than this long ago. */
const MINOR_GAP_MS = 300;

let lastStopAt = -Infinity;

/** Freezes the fight for a moment. */
export function hitStop(ms: number, isMajor = true): void {
  const now = clock.now();
  if (!isMajor && now - lastStopAt < MINOR_GAP_MS) return;
  lastStopAt = now;
  triggerHitStop(ms, true);
}

/** Flashes the edges of the screen; `color` is an RGB list such as "255,236,200". */
export function screenFlash(color = "255,236,200", strength = 0.55, ms = 220): void {
  if (effectsLevel() === 0) return;
  flashScreen("ifxFlash", `radial-gradient(ellipse, rgba(${color},0) 40%, rgb(${color}))`, strength, ms);
}

declare module "../../core/services" {
  interface Services {
    virizaImpactFx: {
      version: string;
      hitStop(ms: number, major?: boolean): void;
      /** `color` as "255,236,200". */
      screenFlash(color?: string, strength?: number, ms?: number): void;
      /** Leaves a scorch mark on the deck. */
      scorch(x: number, z: number, size?: number): void;
      readonly marks: readonly unknown[];
    };
  }
}

publish("virizaImpactFx", { version: "1.3.1", hitStop, screenFlash, scorch, marks });

/** The fragments of a cluster meteor are too many to count as special. */
const isSpecial = ({ specialVirizaType: type }: VirizaRecord) => type !== undefined && type !== "clusterShard";

wrap("detonateVirizaOnPlatform", "heavy-impacts", (next) => (meteor) => {
  const isFirstImpact = !meteor.carrierImpactResolved;
  const { x, z } = meteor.mesh.position;
  const visual = meteor.mesh.userData.virizaVisual as VirizaVisual | undefined;
  if (isFirstImpact) emitEnergyRing({ x, y: 0.24, z }, visual?.trailColor ?? 0xff9b42, 1.15, 0.065);
  next(meteor);
  if (!isFirstImpact) return;
  scorch(x, z, meteor.specialVirizaType ? 1.2 : 1);
  if (isSpecial(meteor)) hitStop(45, false);
});

on("meteorDestroyed", (meteor, ending) => {
  if (ending !== "shot" || !isSpecial(meteor) || meteor.specialVirizaType === "crystalShard") return;
  hitStop(50, false);
  shakeCamera(0.1);
});

on("enemyDestroyed", (enemy, ending) => {
  if (!enemy.isBoss || ending !== "shot" || enemy.health > 0) return;
  const { x, z } = enemy.mesh.position;
  hitStop(200);
  screenFlash("255,245,220", 0.7, 450);
  shakeCamera(0.45);
  emitShockwave(enemy.mesh.position, 0xffd166);
  scorch(x, z, 2.4);
});
