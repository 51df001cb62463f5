/** A ship that was shot down does not vanish: it falls burning, and breaks apart on the deck. */
import { type Object3D, Vector3 } from "three";
import { on } from "../../../core/moments";
import type { EnemyRecord } from "../../../core/state/records";
import { shakeCamera } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { randomBetween } from "../../../core/values/random";
import { playEnemyExplosionSound } from "../../../engine/audio/combat-sounds";
import { emitShockwave } from "../../../engine/effects/emitters";
import { emitCinematicExplosion, emitGreatBlast } from "../../../engine/effects/explosion";
import { screenFlash } from "../../../engine/effects/heavy-blows";
import type { PuffRequest } from "../../../engine/effects/particle-pool";
import { emitPuff } from "../../../engine/effects/particles";
import { removeAndRetire } from "../../../engine/scene/disposal";

interface Wreck {
  look: Object3D;
  velocity: Vector3;
  /** Radians per step. */
  roll: number;
  pitch: number;
  isBoss: boolean;
  color: number;
  /** Steps since it was hit. */
  age: number;
}

/** Speed gained downwards per step: a boss sinks, a raider drops. */
const RAIDER_FALL = 0.0036;
const BOSS_FALL = 0.0012;
const DECK = 0.45;
/** Steps after which a wreck beside the deck is out of sight. */
const LONGEST_FALL = 150;
/** Steps between two blasts along a boss's hull, and how far they lie from its middle. */
const BLAST_GAP = 8;
const HULL = 1.45;
/** The last one is three times as large as a meteor's. */
const LAST_BLAST = 2.4;

let wrecks: Wreck[] = [];

on("enemyDestroyed", (enemy, ending) => {
  if (ending === "shot") leaveWreck(enemy);
});

function leaveWreck({ mesh, isBoss, color, reactionVelocity: knock }: EnemyRecord): void {
  const { look } = mesh.userData;
  if (!look) return;
  for (const name of ["shell", "bubble"]) look.getObjectByName(name)?.removeFromParent();
  stage.scene.attach(look);
  const turn = (most: number) => randomBetween(-most, most);
  wrecks.push({
    look,
    velocity: new Vector3(knock.x * 0.5 + turn(0.012), isBoss ? 0.012 : 0.035, knock.z * 0.5 + turn(0.012)),
    roll: isBoss ? turn(0.006) : turn(0.09),
    pitch: isBoss ? 0.003 : turn(0.07),
    isBoss,
    color,
    age: 0,
  });
}

/** Wrecks fall on in pauses, as the particles do. */
export function updateWrecks(): void {
  if (wrecks.length > 0) wrecks = wrecks.filter(fall);
}

on("fieldCleared", () => {
  for (const { look } of wrecks) removeAndRetire({ mesh: look });
  wrecks = [];
});

/** One step of a wreck; false at its end. */
function fall(wreck: Wreck): boolean {
  const { look, velocity, isBoss, color } = wreck;
  wreck.age++;
  velocity.y -= isBoss ? BOSS_FALL : RAIDER_FALL;
  look.position.add(velocity);
  look.rotateZ(wreck.roll).rotateX(wreck.pitch);
  burn(wreck);
  if (look.position.y > DECK && wreck.age < LONGEST_FALL) return true;

  if (isBoss) {
    emitGreatBlast(look.position, color, LAST_BLAST);
    emitShockwave(look.position, color);
    playEnemyExplosionSound(true);
    screenFlash("255,214,150", 0.6, 420);
    shakeCamera(0.6);
  } else emitCinematicExplosion(look.position, color, 0xffcf4a);
  removeAndRetire({ mesh: look });
  return false;
}

const fire: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.012, growth: 0.02, life: 20, additive: true, color: 0xff8a2a };
const smoke: PuffRequest = { x: 0, y: 0, z: 0, vy: 0.018, growth: 0.03, life: 52, opacity: 0.5, color: 0x15110f };
const blast = new Vector3();

function burn({ look, isBoss, color, age }: Wreck): void {
  const { x, y, z } = look.position;
  const reach = isBoss ? 0.9 : 0.15;
  fire.x = smoke.x = x + randomBetween(-reach, reach);
  fire.y = smoke.y = y + randomBetween(-0.1, 0.3);
  fire.z = smoke.z = z + randomBetween(-reach, reach);
  fire.size = randomBetween(0.12, 0.24) * (isBoss ? 1.8 : 1);
  smoke.size = fire.size * 1.4;
  emitPuff(fire);
  if (age % 2 === 0) emitPuff(smoke);
  if (!isBoss || age % BLAST_GAP !== 0) return;
  // From one side to the other, so that no two lie together.
  const side = (age / BLAST_GAP) % 2 ? 1 : -1;
  blast.set(side * randomBetween(0.2, 0.6), randomBetween(0, 0.3), side * randomBetween(0.3, 1)).multiplyScalar(HULL);
  emitCinematicExplosion(blast.applyQuaternion(look.quaternion).add(look.position), 0xff7a1a, color);
  playEnemyExplosionSound();
  shakeCamera(0.16);
}
