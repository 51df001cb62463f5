/** The carrier effects of run modules: instant repair, reflected damage, and the blast after an ability. */
import type { Vector3 } from "three";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { RUN_MODULES } from "../../core/tables";
import { playNoiseBurst } from "../../engine/audio/plain-sounds";
import { flash, ring, shockSphere, sparks } from "../../engine/effects/flashes";
import type { Threat } from "../threats/threats";
import { hitThreat } from "./strikes";
import { ORANGE, showRepair, showStrike } from "./war-effects";

const FIRE = 0xff4d2e;
const REFLECTED = 0x7df9ff;
const REFLECTED_DAMAGE = 16;

/** Applies a module's instant repair, if it has one. */
export function repairByModule(id: string): void {
  const module = RUN_MODULES.find((row) => row.id === id);
  if (!module?.carrierIntegrityNow || !(run.carrierMaxIntegrity > 0)) return;
  ops.mendCarrier(module.carrierIntegrityNow);
  run.carrierIntegrityRepaired += module.carrierIntegrityNow;
  showRepair(module.color, 2);
}

/** The shield grid strikes back at whatever hit the carrier. */
export function reflectDamage(source: Threat): void {
  showStrike(source.mesh.position, { x: 0, y: 0.6, z: 0 });
  hitThreat(source, REFLECTED_DAMAGE, REFLECTED);
}

const BLAST = { meteors: { radius: 3.8, damage: 22 }, ships: { radius: 4.4, damage: 24 } };

/** Whether the ability in use will end in a blast. */
let isArmed = false;

on("abilityUsed", () => {
  if (ops.getRunModuleBonuses().abilityExplosion) isArmed = true;
});

/** Triggers the blast once the ability is over. */
export function stepAbilityBlast(now: number): void {
  if (!isArmed || now < (services.__virizaUniversalAbilityState?.activeUntil ?? 0)) return;
  isArmed = false;
  const { position } = stage.player;
  const seen = visibleShipPosition().clone();
  showStrike(seen, { x: seen.x, y: seen.y + 2.2, z: seen.z }, 3);
  flash(seen, FIRE, 6, 420);
  shockSphere(seen, FIRE, BLAST.ships.radius, 620, 0.6);
  ring(seen, ORANGE, 0.6, BLAST.ships.radius, 620, seen.y);
  sparks(seen, ORANGE, 26, 8, 1000);
  playNoiseBurst(0.5, 0.12, 900);
  blast(run.obstacles, position, BLAST.meteors);
  blast(run.enemies, position, BLAST.ships);
}

function blast(list: readonly Threat[], center: Vector3, { radius, damage }: { radius: number; damage: number }): void {
  for (const threat of [...list]) {
    if (threat.mesh.position.distanceTo(center) < radius) hitThreat(threat, damage, FIRE);
  }
}

export function disarmAbilityBlast(): void {
  isArmed = false;
}
