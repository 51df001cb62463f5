/** Enemy ships that were shot down fall to the deck, burning, and explode there. */
import { type Object3D, Vector3 } from "three";
import { on } from "../../../core/moments";
import type { EnemyRecord } from "../../../core/state/records";
import { shakeCamera } from "../../../core/state/run";
import { stage } from "../../../core/state/stage";
import { randomBetween } from "../../../core/values/random";
import { playEnemyExplosionSound } from "../../../engine/audio/combat-sounds";
import { emitShockwave } from "../../../engine/effects/emitters";
import { emitCinematicExplosion, emitHugeExplosion } from "../../../engine/effects/explosion";
import { screenFlash } from "../../../engine/effects/heavy-impacts";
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
  /** Steps since it was shot down. */
  age: number;
}

/** Gravity per step. A boss sinks slowly, a raider drops. */
const RAIDER_GRAVITY = 0.0036;
const BOSS_GRAVITY = 0.0012;
/** A wreck explodes at this height. */
const DECK_HEIGHT = 0.45;
/** After this many steps a wreck that fell past the deck is out of sight. */
const MAX_FALL_STEPS = 150;
/** A falling boss has an explosion on its hull every so many steps. */
const EXPLOSION_GAP = 8;
/** Scales the positions of those explosions to the size of a boss's hull. */
const HULL_SIZE = 1.45;
/** The size of a boss's final explosion. A meteor's is a third of it. */
const FINAL_BLAST_SIZE = 2.4;

const wrecks = new Set<Wreck>();

on("enemyDestroyed", (enemy, ending) => {
  if (ending === "shot") leaveWreck(enemy);
});

function leaveWreck({ mesh, isBoss, color, reactionVelocity: knock }: EnemyRecord): void {
  const { look } = mesh.userData;
  if (!look) return;
  for (const name of ["shell", "bubble"]) look.getObjectByName(name)?.removeFromParent();
  stage.scene.attach(look);
  const turn = (most: number) => randomBetween(-most, most);
  wrecks.add({
    look,
    velocity: new Vector3(knock.x * 0.5 + turn(0.012), isBoss ? 0.012 : 0.035, knock.z * 0.5 + turn(0.012)),
    roll: isBoss ? turn(0.006) : turn(0.09),
    pitch: isBoss ? 0.003 : turn(0.07),
    isBoss,
    color,
    age: 0,
  });
}

/** Moves all wrecks by one step. Like particles, they also move in countdowns and behind menus. */
export function updateWrecks(): void {
  for (const wreck of wrecks) fall(wreck);
}

on("fieldCleared", () => {
  for (const { look } of wrecks) removeAndRetire({ mesh: look });
  wrecks.clear();
});

/** Moves a wreck by one step. */
function fall(wreck: Wreck): void {
  const { look, velocity, isBoss, color } = wreck;
  wreck.age++;
  velocity.y -= isBoss ? BOSS_GRAVITY : RAIDER_GRAVITY;
  look.position.add(velocity);
  look.rotateZ(wreck.roll).rotateX(wreck.pitch);
  burn(wreck);
  if (look.position.y > DECK_HEIGHT && wreck.age < MAX_FALL_STEPS) return;
  wrecks.delete(wreck);

  if (isBoss) {
    emitHugeExplosion(look.position, color, FINAL_BLAST_SIZE);
    emitShockwave(look.position, color);
    playEnemyExplosionSound(true);
    screenFlash("255,214,150", 0.6, 420);
    shakeCamera(0.6);
  } else emitCinematicExplosion(look.position, color, 0xffcf4a);
  removeAndRetire({ mesh: look });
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
  if (!isBoss || age % EXPLOSION_GAP !== 0) return;
  // Alternates between the sides, so that two explosions never overlap.
  const side = (age / EXPLOSION_GAP) % 2 ? 1 : -1;
  blast
    .set(side * randomBetween(0.2, 0.6), randomBetween(0, 0.3), side * randomBetween(0.3, 1))
    .multiplyScalar(HULL_SIZE);
  emitCinematicExplosion(blast.applyQuaternion(look.quaternion).add(look.position), 0xff7a1a, color);
  playEnemyExplosionSound();
  shakeCamera(0.16);
}
