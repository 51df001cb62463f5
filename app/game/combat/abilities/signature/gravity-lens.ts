/** The Lunar's ability: bends space around the ship, which crushes meteors and pulls in coins. */

import { ops } from "../../../core/operations";
import { visibleShipPosition } from "../../../core/scene/space";
import { run } from "../../../core/state/run";
import { random } from "../../../core/values/random";
import { drawBillboard, drawDisc, drawSphere } from "../../../engine/effects/light-shapes";
import { effectTime, repeat, startEffect } from "../../../engine/effects/timed-effects";
import { isAlive, type Threat } from "../../threats/threats";
import { bolt, flash, ring, runInSequence } from "../effects";
import { hiss, sound } from "../sounds";
import { hit, nearest, playerPos, SKY_RANGE, scaled } from "../strikes";
import type { SignatureAbility } from "./ability";

/**
 * Combines a burst at the start with effects that last the whole duration. activate repairs the
 * carrier and sends a wave of crushing hits through the threats present at the cast; afterwards
 * pullIn drags coins, fireShards shoots at the nearest threats, and addMote feeds in short-lived
 * specks. The slowing is left to the boost, and showLens only draws.
 */
const COLOR = 0x8fc4ff;
const DEEP = 0x4f8dff;
const MOONLIGHT = 0xcfe4ff;
const DURATION = 8000;
const RADIUS = 4.5;
const MAX_CRUSHED = 40;
/** Coins cover this share of their distance to the ship in each step. */
const PULL = 0.07;

export const gravityLens: SignatureAbility = {
  id: "gravityLens",
  name: "Gravity Lens",
  color: COLOR,
  icon: "orbit",
  description:
    "Bends space: crushes every meteor in the sky, slows them, fires moon shards, pulls coins, repairs the carrier.",
  cooldown: 20_000,
  duration: DURATION,
  boost: { slowMultiplier: 0.45, carrierRepair: 1.3 },

  activate() {
    ops.repairCarrierIntegrity(35);
    startEffect(DURATION, showLens);
    // From large to small, so this ring closes in on the ship instead of spreading out.
    ring(playerPos(), COLOR, 5, 0.3, 700);
    // The list is fixed now but worked through at 40 ms per threat, so a full list of 40 takes
    // about 1.6 seconds. That is why crush checks again that its threat is alive.
    runInSequence(nearest(playerPos(), SKY_RANGE, MAX_CRUSHED), 40, crush);
    sound("lens", hiss([4000, 300], 1.6, 0.05, { attack: 0.4 }));
    // An interval of 0 moves the coins in every step, which makes the pull look smooth.
    repeat(0, DURATION, pullIn);
    repeat(700, DURATION, fireShards);
    repeat(90, DURATION, addMote);
  },
};

/** Two moons orbit the ship above a swirling disc of light. */
function showLens(t: number): void {
  // The moons grow and shrink over 800 ms at either end, while the disc keeps its size at the end
  // and only fades.
  const strength = Math.min(1, 10 * t, 10 * (1 - t));
  const foot = playerPos().setY(0.14);
  drawDisc("swirl", foot, RADIUS * Math.min(1, 10 * t), DEEP, 0.9 * Math.min(1, 10 * (1 - t)));
  const ship = visibleShipPosition();
  for (const [i, phase] of [0, Math.PI].entries()) {
    // The two phases keep the moons on opposite sides. At 0.0022 radians per ms, one orbit takes
    // about 2.9 seconds.
    const angle = effectTime() * 0.0022 + phase;
    const moon = ship.clone();
    moon.x += 1.9 * Math.cos(angle);
    // Doubling the angle turns the half-turn between the moons into a full one, so without i they
    // would bob in unison.
    moon.y += 0.35 * Math.sin(angle * 2 + i);
    moon.z += 1.9 * Math.sin(angle);
    drawSphere("wave", moon, 0.3 * strength, MOONLIGHT, 1);
    drawBillboard("glow", moon, 0.75 * strength, MOONLIGHT, 0.9);
  }
}

function crush(threat: Threat): void {
  if (!isAlive(threat)) return;
  const { position } = threat.mesh;
  ring(position, MOONLIGHT, 1.8, 0.2, 380, position.y);
  flash(position, 0xdcecff, 1.6, 260);
  hit(threat, scaled(10, 0.8), COLOR);
}

function pullIn(): void {
  const { x, z } = playerPos();
  for (const { falling, mesh } of run.coins) {
    // Coins that are still falling are left alone.
    if (falling) continue;
    const { position } = mesh;
    // Moves by a share of what is left, so coins slow down as they come near. From 10 units away
    // the first step covers 0.7 and the next 0.65. Height isn't changed.
    position.x += (x - position.x) * PULL;
    position.z += (z - position.z) * PULL;
  }
}

function fireShards(): void {
  for (const [i, target] of nearest(playerPos(), SKY_RANGE, 2).entries()) {
    const from = visibleShipPosition().clone();
    from.x += i === 0 ? -1 : 1;
    from.y += 1.4;
    bolt(from, target, MOONLIGHT, scaled(6, 0.5), { size: 0.35, speed: 18, arc: 3 });
  }
}

/** A speck of light that spirals in to the ship. */
function addMote(): void {
  const start = random() * Math.PI * 2;
  // The ship's position is read in each frame, so the spiral closes on a moving ship. The radius
  // shrinks from 4.5 to 0 while the speck climbs from 0.8 below to 0.9 above.
  startEffect(800, (t) => {
    const place = playerPos();
    const angle = start + 2 * t;
    place.x += RADIUS * (1 - t) * Math.cos(angle);
    place.y += 1.7 * t - 0.8;
    place.z += RADIUS * (1 - t) * Math.sin(angle);
    drawBillboard("glow", place, 0.25, COLOR, 0.9 * (1 - 0.7 * t));
  });
}
