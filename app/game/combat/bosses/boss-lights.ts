/**
 * The lights of a boss. They show the state of the fight: a crown of rings that spins faster in each phase, the weak
 * points, a ring that warns of an attack, and a charge at the nose that grows before a volley.
 */
import {
  AdditiveBlending,
  type Color,
  Group,
  Mesh,
  MeshBasicMaterial,
  NormalBlending,
  type Object3D,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
  TorusGeometry,
} from "three";
import { on } from "../../core/moments";
import { linearColor } from "../../core/scene/linear-colour";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { gameplay } from "../../core/state/settings";
import type { BossProfile } from "../../core/tables";
import { clamp01 } from "../../core/values/math";
import { addProjectileHalo, getGlowTexture, getProjectileFxGeometry } from "../../engine/effects/shared-materials";
import type { BossFight } from "./boss-fight";

/** The warning ring is visible from this long before an attack until this long after it. */
const WARNING_BEFORE_MS = 900;
const WARNING_AFTER_MS = 250;
/** The charge grows for this long before a volley. */
const CHARGE_MS = 620;

const SHIELD_LIGHT = linearColor(0x49f5ff);
const ATTACK_LIGHT = linearColor(0xff7a1a);

const WEAK_POINTS = [
  [0.52, 0.24, 0.28],
  [-0.52, 0.24, 0.28],
  [0, 0.34, -0.46],
] as const;

export interface BossLights {
  all: Group;
  weakPoints: Mesh[];
  warning: Mesh;
  crown: Mesh[];
  core: Sprite;
  charge: Sprite;
}

function light(color: Color, opacity: number): MeshBasicMaterial {
  return new MeshBasicMaterial({ color, transparent: true, opacity, depthWrite: false, blending: AdditiveBlending });
}

function glow(color: Color): Sprite {
  const map = getGlowTexture();
  return new Sprite(new SpriteMaterial({ map, color, depthWrite: false, blending: AdditiveBlending }));
}

function ring(radius: number, tube: number, material: MeshBasicMaterial): Mesh {
  const name = `boss ring ${radius}`;
  return new Mesh(
    getProjectileFxGeometry(name, () => new TorusGeometry(radius, tube, 4, 64)),
    material,
  );
}

export function addLights(ship: Object3D, profile: BossProfile): BossLights {
  const accent = linearColor(profile.accent);
  const secondary = linearColor(profile.secondary);
  const ball = getProjectileFxGeometry("boss weak point", () => new SphereGeometry(0.075, 12, 8));
  const weakPoints = WEAK_POINTS.map(([x, y, z]) => {
    const point = new Mesh(ball, light(accent, 0.82));
    point.position.set(x, y, z);
    // On a phone the sphere alone would be barely a pixel.
    addProjectileHalo(point, accent.getHex(), 0.42, 0.6);
    return point;
  });
  const weakGroup = new Group().add(...weakPoints);
  weakGroup.name = "v32BossWeakpoints";
  const warning = ring(1.25, 0.025, light(ATTACK_LIGHT, 0));
  // Added to the light around the boss, it would look white.
  (warning.material as MeshBasicMaterial).blending = NormalBlending;
  warning.name = "v32BossTelegraphRing";
  warning.rotation.x = Math.PI / 2;
  warning.position.y = -0.16;
  // Faint, so that the eye goes to the hull.
  const crown = [ring(1.72, 0.026, light(accent, 0.12)), ring(1.14, 0.018, light(secondary, 0.12))];
  (crown[0] as Mesh).rotation.x = Math.PI / 2;
  (crown[1] as Mesh).rotation.y = Math.PI / 2;
  const core = glow(secondary);
  // Below the hull, so that from the camera it is a halo behind the ship and not a haze in front of it.
  core.position.y = -0.9;
  const charge = glow(accent);
  charge.position.set(0, 0.05, 1.1);
  const all = new Group().add(weakGroup, warning, ...crown, core, charge);
  ship.add(all);
  return { all, weakPoints, warning, crown, core, charge };
}

on("runFrame", (now, frameScale) => {
  for (const boss of run.enemies) {
    const fight = boss.v32Boss;
    if (!fight) continue;
    fight.lights.all.visible = fight.hasEntered;
    if (!fight.hasEntered) continue;
    showWeakPoints(fight, now);
    showWarning(fight, boss, now, frameScale);
    spinCrown(fight, boss, now, frameScale);
    showCharge(fight.lights.charge, boss, now);
  }
});

function showWeakPoints({ lights, weakUntil }: BossFight, now: number): void {
  const isWeak = now < weakUntil;
  for (const [i, { scale, material }] of lights.weakPoints.entries()) {
    const pulse = 1 + 0.22 * Math.sin(0.008 * now + 1.7 * i);
    scale.setScalar(pulse * (isWeak ? 1.45 : 1));
    (material as MeshBasicMaterial).opacity = isWeak ? 0.95 : 0.48 + 0.24 * Math.abs(Math.sin(0.006 * now));
  }
}

function showWarning(fight: BossFight, { phase }: EnemyRecord, now: number, frameScale: number): void {
  const warning = fight.lights.warning;
  const material = warning.material as MeshBasicMaterial;
  const toAttack = fight.nextTelegraphAt - now;
  warning.visible = gameplay.bossTelegraphs && toAttack <= WARNING_BEFORE_MS && toAttack >= -WARNING_AFTER_MS;
  if (!warning.visible) return;
  material.color.copy(now < fight.shieldUntil ? SHIELD_LIGHT : ATTACK_LIGHT);
  material.opacity = 0.55 + 0.28 * Math.abs(Math.sin(0.018 * now));
  warning.scale.setScalar(1 + 0.08 * Math.sin(0.02 * now));
  warning.rotation.z += (0.035 + 0.01 * phase) * frameScale;
}

function spinCrown({ lights }: BossFight, boss: EnemyRecord, now: number, frameScale: number): void {
  const { crown, core } = lights;
  const speed = Math.max(1, 0.7 * boss.phase) * frameScale;
  for (const [i, ring] of crown.entries()) {
    const spin = i === 0 ? 0.008 : -0.011;
    ring.rotation.z += spin * speed;
    ring.rotation.y += 0.35 * spin * frameScale;
  }
  const lost = 1 - clamp01(boss.health / Math.max(1, boss.maxHealth));
  core.material.opacity = 0.38 + 0.36 * lost + 0.08 * Math.sin(0.008 * now);
  core.scale.setScalar(1.2 + 0.62 * lost + 0.08 * Math.sin(0.006 * now));
}

function showCharge(charge: Sprite, { nextShotAt }: EnemyRecord, now: number): void {
  const progress = 1 - (nextShotAt - now) / CHARGE_MS;
  charge.visible = progress > 0;
  if (!charge.visible) return;
  charge.scale.setScalar(0.2 + 1.1 * progress * progress);
  charge.material.opacity = Math.min(1, 0.3 + progress);
}

export function setCrownColour({ crown }: BossLights, color: number): void {
  ((crown[0] as Mesh).material as MeshBasicMaterial).color.copy(linearColor(color));
}
