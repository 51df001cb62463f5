/** Muzzle flash, and the smoke of shots at the muzzle and in flight. */

import { exposeToConsole } from "../../core/console-names";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { getHero } from "../../core/state/lookups";
import type { PlayerProjectileRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import type { WeaponStats } from "../../core/tables";
import { randomBetween } from "../../core/values/random";
import { effectsLevel } from "../../engine/effects/effects-level";
import { emitEnergyRing, emitGlowFlash, emitParticles } from "../../engine/effects/emitters";
import { emitPuff, liveParticles } from "../../engine/effects/particles";
import { WEAPON_STYLES } from "./weapon-styles.data";

/** Fast guns skip some flashes, so that there is about one in this time. */
const FLASH_INTERVAL_MS = 450;

let volleys = 0;

/** The muzzle flash of a volley. */
export function emitWeaponMuzzleEffect(weapon: WeaponStats, totalShots: number): void {
  volleys++;
  if (volleys % Math.max(1, Math.ceil(FLASH_INTERVAL_MS / weapon.fireRate)) !== 0) return;
  const style = WEAPON_STYLES[weapon.id];
  const { x, y, z } = visibleShipPosition();
  const { radius } = getHero();
  const muzzle = { x, y, z: z + 0.9 * radius };
  run.combatLightPulse = Math.max(run.combatLightPulse, style.light);
  emitParticles(muzzle, Math.min(16, 5 + 3 * totalShots), style.exhaust, true);
  emitGlowFlash(muzzle, style.exhaust, style.glow, 16);
  if (style.ring > 0) emitEnergyRing(muzzle, style.exhaust, style.ring, 0.035);
}

/** Shots stop trailing smoke while there are more particles than this. */
const SMOKE_PARTICLE_LIMIT = 260;
const smoke = {
  x: 0,
  y: 0,
  z: 0,
  vx: 0,
  vy: 0,
  vz: 0,
  size: 0,
  growth: 0.012,
  life: 24,
  opacity: 0.2,
  color: 0xaeb8c2,
};

/** One step of a shot's smoke trail. */
export function animatePlayerProjectile({
  weaponId,
  life,
  mesh: { position },
  velocity,
}: PlayerProjectileRecord): void {
  if (!WEAPON_STYLES[weaponId].hasSmokeTrail) return;
  if (life % (effectsLevel() < 2 ? 4 : 2) !== 0) return;
  if (liveParticles() > Math.min(SMOKE_PARTICLE_LIMIT, ops.getQualityPreset().maxParticles)) return;
  const back = -0.18 / (velocity.length() || 1);
  smoke.x = position.x + velocity.x * back;
  smoke.y = position.y + velocity.y * back;
  smoke.z = position.z + velocity.z * back;
  // The smoke drifts slowly backwards.
  smoke.vx = 0.04 * velocity.x * back + randomBetween(-0.006, 0.006);
  smoke.vy = 0.04 * velocity.y * back + 0.004;
  smoke.vz = 0.04 * velocity.z * back + randomBetween(-0.006, 0.006);
  smoke.size = randomBetween(0.045, 0.08);
  emitPuff(smoke);
}

const puff = { x: 0, y: 0, z: 0, vy: 0.003, size: 0, growth: 0, life: 0, opacity: 0.28, color: 0 };

/** A puff of smoke behind a shot that was just fired. */
export function emitMuzzleSmoke({ mesh: { position }, velocity, weaponId }: PlayerProjectileRecord): void {
  const back = -0.34 / (velocity.length() || 1);
  const { smoke: color, puffSize, puffGrowth, puffLife } = WEAPON_STYLES[weaponId];
  puff.x = position.x + velocity.x * back + randomBetween(-0.03, 0.03);
  puff.y = position.y + velocity.y * back + randomBetween(-0.03, 0.03);
  puff.z = position.z + velocity.z * back;
  puff.size = puffSize;
  puff.growth = puffGrowth;
  puff.life = puffLife;
  puff.color = color;
  emitPuff(puff);
}

exposeToConsole({ emitWeaponMuzzleEffect, animatePlayerProjectile });
