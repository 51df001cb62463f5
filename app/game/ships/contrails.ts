/** White trails from both wingtips, while the ship dashes or banks hard at speed. */
import { Color, type Group, Vector3 } from "three";
import { clock } from "../core/clock";
import { after, before, ops } from "../core/operations";
import { run } from "../core/run";
import { stage } from "../core/stage";
import { effectsLevel } from "../effects/effects-level";
import { RIBBON_POINTS, writeRibbon } from "../effects/ribbons";
import type { FlightState } from "./flight-attitude";
import { playerHull } from "./player-ship";
import type { ShipTemplate } from "./ship-template";

/** Each place of a trail is seen this long, in ms. */
const LIFE_MS = 420;
const PLACES = 30;
const DASH_MS = 300;
/** Radians, and units per step. */
const LEAST_BANK = 0.22;
const LEAST_SPEED = 0.06;
const OPACITY = 0.6;
const COLORS = [new Color(0xdff6ff)];

/** The places of both wingtips in a ring, and when the ship was there on the run's clock. */
const history = Array.from({ length: PLACES }, () => ({ tips: [new Vector3(), new Vector3()] as const, at: 0 }));
let newest = 0;
let count = 0;
let time = 0;
const last = new Vector3();
const place = new Vector3();

const placeBefore = (age: number) => history[(newest - age + PLACES) % PLACES] as (typeof history)[number];

after("runFrame", "contrails", (_, now, frameScale) => {
  time = now;
  if (!run.gameRunning) count = 0;
  while (count > 0 && now - placeBefore(count - 1).at > LIFE_MS) count--;
  if (!playerHull || frameScale === 0) return;
  playerHull.updateWorldMatrix(true, false);
  const speed = place.setFromMatrixPosition(playerHull.matrixWorld).distanceTo(last) / frameScale;
  last.copy(place);
  if (isTrailing(speed)) notePlaces(playerHull, now);
});

/** How many places each trail runs through. */
export const contrailPlaces = (): number => count;

function isTrailing(speed: number): boolean {
  if (!run.gameRunning || effectsLevel() === 0 || ops.getGraphicsQuality() === "low") return false;
  if (clock.now() - run.lastDashTime < DASH_MS) return true;
  const flight = stage.player.userData.flight as FlightState | undefined;
  return Math.abs(flight?.roll ?? 0) > LEAST_BANK && speed > LEAST_SPEED;
}

function notePlaces(hull: Group, now: number): void {
  newest = (newest + 1) % PLACES;
  count = Math.min(PLACES, count + 1);
  const noted = placeBefore(0);
  noted.at = now;
  const [width, , length] = (hull.userData.hdTemplate as ShipTemplate).size;
  for (const [side, tip] of noted.tips.entries()) {
    hull.localToWorld(tip.set((side ? 0.48 : -0.48) * width, 0, -0.1 * length));
  }
}

const places = Array.from({ length: RIBBON_POINTS }, () => new Vector3());

// Outside the layer that shows what was written.
before("drawScene", "contrails", () => {
  if (count < 2 || !playerHull) return;
  const [width] = (playerHull.userData.hdTemplate as ShipTemplate).size;
  const breadth = Math.max(0.012, width * playerHull.matrixWorld.getMaxScaleOnAxis() * 0.018);
  const fade = Math.max(0, 1 - (time - placeBefore(0).at) / LIFE_MS) ** 2;
  for (const side of [0, 1] as const) {
    for (let i = 0; i < RIBBON_POINTS; i++) {
      const age = Math.round((i * (count - 1)) / (RIBBON_POINTS - 1));
      (places[i] as Vector3).copy(placeBefore(age).tips[side]);
    }
    writeRibbon(places, breadth, OPACITY * fade, COLORS);
  }
});
