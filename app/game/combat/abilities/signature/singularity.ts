/** The void's: a black hole among the meteors, that drags them in, crushes them and bursts. */
import { Vector3 } from "three";
import { shakeCamera } from "../../../core/state/run";
import { draw, face } from "../../../engine/effects/lights";
import { effectTime, fx, repeat, schedule } from "../../../engine/effects/timed-effects";
import { flash, ring, shockSphere } from "../effects";
import { hitArea, nearest, playerPos, SKY_RANGE, scaled, threats } from "../strikes";
import { boom, hiss, sound, tone } from "../voice";
import type { SignatureAbility } from "./ability";

const COLOR = 0xb26bff;
const DURATION = 6000;
/** The hole bursts so long before its end. */
const LAST_MS = 250;
const REACH = 9;

export const singularity: SignatureAbility = {
  id: "singularity",
  name: "Singularity",
  color: COLOR,
  icon: "vortex",
  description: "Opens a black hole in the sky among the meteors that drags them in, crushes them, then implodes.",
  cooldown: 22_000,
  duration: DURATION,
  boost: { slowMultiplier: 0.6 },

  activate() {
    const centre = chooseCentre();
    fx(DURATION, (t) => showHole(centre, t));
    sound(
      "singularity",
      tone("sine", [70, 40], 2.5, 0.12, { attack: 0.3 }),
      hiss([800, 100], 2, 0.05, { type: "lowpass", attack: 0.5 }),
    );
    repeat(0, DURATION, () => dragIn(centre));
    repeat(500, DURATION, () => hitArea(centre, 3.2, scaled(4, 0.4), COLOR));
    schedule(DURATION - LAST_MS, () => implode(centre));
  },
};

/** In the midst of the nearest threats; before the ship when the sky is empty. */
function chooseCentre(): Vector3 {
  const ship = playerPos();
  const near = nearest(ship, SKY_RANGE, 5);
  const centre = new Vector3();
  for (const { mesh } of near) centre.addScaledVector(mesh.position, 1 / near.length);
  if (near.length === 0) centre.copy(ship).z -= 4;
  centre.y = Math.min(8, Math.max(3, centre.y - 1));
  return centre;
}

const end = new Vector3();

function showHole(centre: Vector3, t: number): void {
  const size = t < 0.1 ? 10 * t : t > 0.93 ? 14 * (1 - t) : 1;
  face("hole", centre, 6.8 * size, COLOR, 1, 0.32);
  // Light is torn off whatever is near.
  for (const { mesh } of threats()) {
    const distance = mesh.position.distanceTo(centre);
    if (distance > REACH || distance < 1) continue;
    for (let i = 0; i < 3; i++) {
      const way = (effectTime() * 0.0011 + i / 3) % 1;
      const from = mesh.position.clone().lerp(centre, way);
      draw("streak", from, end.copy(from).lerp(centre, 0.22), 0.16, COLOR, way * size, 1);
    }
  }
}

function dragIn(centre: Vector3): void {
  for (const { mesh } of threats()) {
    const { position } = mesh;
    const distance = position.distanceTo(centre);
    if (distance >= REACH) continue;
    const pull = 0.035 * (1 - distance / REACH) + 0.01;
    position.x += (centre.x - position.x) * pull;
    position.z += (centre.z - position.z) * pull;
    if (position.y > centre.y) position.y += (centre.y - position.y) * pull * 0.5;
  }
}

function implode(centre: Vector3): void {
  shockSphere(centre, COLOR, 4, 450, 0.55);
  ring(centre, COLOR, 5, 0.2, 400, centre.y);
  flash(centre, 0xd9b8ff, 3.6, 250);
  shakeCamera(0.3);
  hitArea(centre, 5.5, scaled(24, 1.5), COLOR);
  sound("implosion", ...boom(0.22));
}
