/** Sets up a new boss: position, size, orbit and hit radius. */
import { Vector3 } from "three";
import { after, ops } from "../../core/operations";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { random } from "../../core/values/random";
import { BOSS_HEIGHT, isTooClose, moveAwayFromShip, ORBIT_RADIUS, ORBIT_SPEED } from "./boss-flight";
import { addLights } from "./boss-lights";
import { showArrivalBanners } from "./entrance";
import { countBossSpawn } from "./sector-gate";

/** Scales the hull to about the size of its hit radius. */
const SIZE = 1.4;
const HIT_RADIUS = 1.65;
/** The time from the spawn to the first volley, and to the first warning of an attack. */
const FIRST_SHOT_MS = 900;
const FIRST_WARNING_MS = 1200;

after("spawnEnemyShip", "boss-arrival", (boss, now) => {
  if (!boss?.isBoss) return;
  // Each new boss of a sector starts in a different place.
  const count = countBossSpawn();
  const angle = 1.13 * count + 0.47 * run.levelIndex;
  const distance = 3.6 + Math.min(1.2, 0.15 * count);
  const { position } = boss.mesh;
  position.set(Math.cos(angle) * distance, BOSS_HEIGHT, Math.sin(angle) * distance);
  if (isTooClose(boss)) moveAwayFromShip(boss);
  const { x, z } = stage.player.position;
  boss.mesh.rotation.y = Math.atan2(x - position.x, z - position.z);
  boss.mesh.scale.setScalar(SIZE);
  boss.userData = { virizaBossBaseScale: new Vector3().setScalar(SIZE) };
  boss.orbitAngle = Math.atan2(position.z, position.x);
  boss.orbitRadius = boss.baseOrbitRadius = ORBIT_RADIUS;
  boss.orbitSpeed = random() < 0.5 ? -ORBIT_SPEED : ORBIT_SPEED;
  boss.radius = HIT_RADIUS;
  boss.nextShotAt = now + FIRST_SHOT_MS;
  const profile = boss.bossProfile ?? ops.getBossProfile();
  boss.v32Boss = {
    profileName: profile.name,
    lights: addLights(boss.mesh, profile),
    shieldUntil: 0,
    weakUntil: 0,
    nextTelegraphAt: now + FIRST_WARNING_MS,
    hasEntered: false,
  };
  showArrivalBanners(boss);
});
