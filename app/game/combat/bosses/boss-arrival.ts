/** Makes a new boss ready for the fight: its place, size and orbit, and how large a target it is. */
import { Vector3 } from "three";
import { after, ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { random } from "../../core/values/random";
import { HEIGHT, isTooNear, ORBIT, ORBIT_SPEED, startAway } from "./boss-flight";
import { addLights } from "./boss-lights";
import { announceBoss } from "./entrance";
import { countArrival } from "./sector-gate";

/** Its hull is drawn about as large as it can be hit. */
const SIZE = 1.4;
const HIT_RADIUS = 1.65;
/** Milliseconds from the arrival to the first volley, and to the first warning. */
const FIRST_SHOT = 900;
const FIRST_WARNING = 1200;

after("spawnEnemyShip", "boss-arrival", (boss, now) => {
  if (!boss?.isBoss) return;
  // One that comes back does so at another place.
  const arrival = countArrival();
  const angle = 1.13 * arrival + 0.47 * run.levelIndex;
  const distance = 3.6 + Math.min(1.2, 0.15 * arrival);
  const { position } = boss.mesh;
  position.set(Math.cos(angle) * distance, HEIGHT, Math.sin(angle) * distance);
  if (isTooNear(boss)) startAway(boss);
  const { x, z } = stage.player.position;
  boss.mesh.rotation.y = Math.atan2(x - position.x, z - position.z);
  boss.mesh.scale.setScalar(SIZE);
  boss.userData = { virizaBossBaseScale: new Vector3().setScalar(SIZE) };
  boss.orbitAngle = Math.atan2(position.z, position.x);
  boss.orbitRadius = boss.baseOrbitRadius = ORBIT;
  boss.orbitSpeed = random() < 0.5 ? -ORBIT_SPEED : ORBIT_SPEED;
  boss.radius = HIT_RADIUS;
  boss.nextShotAt = now + FIRST_SHOT;
  const profile = boss.bossProfile ?? ops.getBossProfile();
  boss.v32Boss = {
    profileName: profile.name,
    lights: addLights(boss.mesh, profile),
    shieldUntil: 0,
    weakUntil: 0,
    nextTelegraphAt: now + FIRST_WARNING,
    isThere: false,
  };
  announceBoss(boss);
});
