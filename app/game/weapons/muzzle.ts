/** The flash where a volley leaves the ship. */
import { define, ops } from "../core/operations";
import { run } from "../core/run";
import { stage } from "../core/stage";
import type { WeaponStats } from "../core/tables";
import { styleOf } from "./weapon-styles.data";

declare module "../core/operations" {
  interface Operations {
    /** The flash of a volley, before its shots are made. */
    emitWeaponMuzzleEffect(weapon: WeaponStats, totalShots: number): void;
  }
}

/** Fast guns show the whole flash only about this often. */
const FULL_FLASH_MS = 450;

let volleys = 0;

define("emitWeaponMuzzleEffect", (weapon, totalShots) => {
  volleys++;
  if (volleys % Math.max(1, Math.ceil(FULL_FLASH_MS / weapon.fireRate)) !== 0) return;
  const style = styleOf(weapon.id);
  const { x, y, z } = stage.player.position;
  const { radius } = ops.getHero();
  const muzzle = { x, y: y + 0.85 * radius, z: z + 0.9 * radius };
  run.combatLightPulse = Math.max(run.combatLightPulse, style.light);
  ops.emitParticles(muzzle, Math.min(16, 5 + 3 * totalShots), style.exhaust, true);
  ops.emitGlowFlash(muzzle, style.exhaust, style.glow, 16);
  if (style.ring > 0) ops.emitEnergyRing(muzzle, style.exhaust, style.ring, 0.035);
});
