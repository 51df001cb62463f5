/** What the whole screen makes of the fight: light and shaking with every hit and kill, red at the edges when the ship is hurt. */
import { clock } from "../../core/loop/clock";
import { on } from "../../core/moments";
import { run, shakeCamera } from "../../core/state/run";
import { emitEnergyRing } from "./emitters";
import { emitCinematicExplosion } from "./explosion";
import { addScreenFlash, flashScreen } from "./screen-flash";
import { spawnPolishImpactBurst } from "./shards";

// The desktop shell's self-check lists the looks that are installed by words like this.
Object.assign(globalThis, {
  __virizaV41VisualUpgrade: "v41-visual-upgrade",
  __virizaV47ProjectileScale: "v47-projectile-visual-scale",
});

/** Least time between two flashes of the fight, in ms, the time after which one is as bright as the first, and how long each holds. */
const FLASH_GAP = 80;
const FLASH_REST = 900;
const FLASH = 90;
/** Milliseconds in which the screen reddens and clears again. */
const SWELL = 180;

const inTheMiddle = (color: string) => `radial-gradient(circle at 50% 52%, ${color}, transparent 68%)`;
const HIT = inTheMiddle("rgb(73 245 255 / 0.14)");
const BOSS_HIT = inTheMiddle("rgb(255 77 46 / 0.24)");
const KILL = inTheMiddle("rgb(255 122 26 / 0.2)");
const BOSS_KILL = inTheMiddle("rgb(255 209 102 / 0.34)");

const DAMAGE =
  "radial-gradient(ellipse, transparent 44%, rgb(255 77 46 / 0.18) 72%, rgb(255 77 46 / 0.34)), " +
  "linear-gradient(rgb(255 77 46 / 0.08), transparent 20% 80%, rgb(255 77 46 / 0.08))";
const BOSS =
  "radial-gradient(circle at 50% 45%, rgb(255 207 74 / 0.18), transparent 34%), " +
  "linear-gradient(90deg, rgb(255 77 46 / 0.18), transparent 18% 82%, rgb(255 77 46 / 0.18))";

let lastFlashAt = -Infinity;

function flash(background: string): void {
  const now = clock.now();
  const rest = now - lastFlashAt;
  if (rest < FLASH_GAP) return;
  lastFlashAt = now;
  // Under steady fire a full flash for each hit would flicker over the whole screen, and some eyes must not see that.
  flashScreen("virizaCombatFlash", background, Math.min(1, rest / FLASH_REST), FLASH, 0);
}

function flashDamage(strength: number, ms: number): void {
  flashScreen("virizaV41DamageOverlay", DAMAGE, strength, ms, SWELL);
}

/** A boss arrives or dies. */
export function flashBoss(strength: number, ms: number): void {
  flashScreen("virizaV41BossOverlay", BOSS, strength, ms, SWELL);
}

function shake(amount: number, most: number): void {
  shakeCamera(Math.min(most, run.cameraShake + amount));
}

on("ready", () => {
  addScreenFlash("virizaV41DamageOverlay");
  addScreenFlash("virizaV41BossOverlay");
});

/** A hit that was dodged or blocked does not look like one. */
on("shipHurt", () => flashDamage(0.44, 260));

/** A meteor without health was shot, also where that does not count as a kill. */
on("meteorDestroyed", ({ health }, ending) => {
  if (ending !== "shot" && health > 0) flashDamage(0.28, 180);
});

on("enemyHit", ({ isBoss, mesh, health, maxHealth }, color) => {
  if (isBoss) {
    const left = Math.min(1, Math.max(0, health / Math.max(1, maxHealth)));
    emitEnergyRing(mesh.position, color, 0.28 + 0.32 * (1 - left), 0.026);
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
