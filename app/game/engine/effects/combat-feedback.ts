/** Screen flashes, camera shake and bursts for hits and kills, and a red vignette when the ship takes damage. */
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { run, shakeCamera } from "../../core/state/run";
import { emitEnergyRing } from "./emitters";
import { emitCinematicExplosion } from "./explosion";
import { addScreenFlash, holdScreenFlash } from "./screen-flash";
import { spawnPolishImpactBurst } from "./shards";

// The desktop shell's self-check reads these flags to list the installed visual upgrades.
Object.assign(globalThis, {
  __virizaV41VisualUpgrade: "v41-visual-upgrade",
  __virizaV47ProjectileScale: "v47-projectile-visual-scale",
});

/** Minimum time between two combat flashes. */
const FLASH_GAP_MS = 80;
/** Time since the last combat flash after which the next one has full strength again. */
const FLASH_RECOVERY_MS = 900;
const FLASH_MS = 90;
/** Fade-in and fade-out of the damage and boss overlays. */
const OVERLAY_FADE_MS = 180;

const centerGlow = (color: string) => `radial-gradient(circle at 50% 52%, ${color}, transparent 68%)`;
const HIT = centerGlow("rgb(73 245 255 / 0.14)");
const BOSS_HIT = centerGlow("rgb(255 77 46 / 0.24)");
const KILL = centerGlow("rgb(255 122 26 / 0.2)");
const BOSS_KILL = centerGlow("rgb(255 209 102 / 0.34)");

const DAMAGE =
  "radial-gradient(ellipse, transparent 44%, rgb(255 77 46 / 0.18) 72%, rgb(255 77 46 / 0.34)), " +
  "linear-gradient(rgb(255 77 46 / 0.08), transparent 20% 80%, rgb(255 77 46 / 0.08))";
const BOSS =
  "radial-gradient(circle at 50% 45%, rgb(255 207 74 / 0.18), transparent 34%), " +
  "linear-gradient(90deg, rgb(255 77 46 / 0.18), transparent 18% 82%, rgb(255 77 46 / 0.18))";

let lastFlashAt = -Infinity;

function flash(background: string): void {
  const now = clock.now();
  const sinceLast = now - lastFlashAt;
  if (sinceLast < FLASH_GAP_MS) return;
  lastFlashAt = now;
  // Flashes in quick succession are weaker: a strong full-screen flicker is a risk for photosensitive players.
  const strength = Math.min(1, sinceLast / FLASH_RECOVERY_MS);
  holdScreenFlash("virizaCombatFlash", background, strength, FLASH_MS, 0);
}

function flashDamage(strength: number, ms: number): void {
  holdScreenFlash("virizaV41DamageOverlay", DAMAGE, strength, ms, OVERLAY_FADE_MS);
}

/** Flashes the screen when a boss arrives or dies. */
export function flashBoss(strength: number, ms: number): void {
  holdScreenFlash("virizaV41BossOverlay", BOSS, strength, ms, OVERLAY_FADE_MS);
}

/** Adds to the camera shake, up to a maximum. */
function shake(amount: number, max: number): void {
  shakeCamera(Math.min(max, run.cameraShake + amount));
}

on("ready", () => {
  addScreenFlash("virizaV41DamageOverlay");
  addScreenFlash("virizaV41BossOverlay");
});

// Only hits that do damage, not dodged or blocked ones.
on("shipHurt", () => flashDamage(0.44, 260));

// A meteor without health was shot down, even if its ending says otherwise.
on("meteorDestroyed", ({ health }, ending) => {
  if (ending !== "shot" && health > 0) flashDamage(0.28, 180);
});

on("enemyHit", ({ isBoss, mesh, health, maxHealth }, color) => {
  if (isBoss) {
    const healthRatio = Math.min(1, Math.max(0, health / Math.max(1, maxHealth)));
    emitEnergyRing(mesh.position, color, 0.28 + 0.32 * (1 - healthRatio), 0.026);
  }
  flash(isBoss ? BOSS_HIT : HIT);
  shake(isBoss ? 0.035 : 0.012, 0.2);
  spawnPolishImpactBurst(mesh.position, isBoss ? 0xff4d2e : color);
});

on("enemyDestroyed", ({ isBoss, mesh, color, bossProfile }) => {
  emitCinematicExplosion(mesh.position, color, bossProfile?.secondary ?? 0xffcf4a, isBoss);
  flash(isBoss ? BOSS_KILL : KILL);
  shake(isBoss ? 0.16 : 0.025, 0.34);
  if (isBoss) flashBoss(0.62, 520);
});
