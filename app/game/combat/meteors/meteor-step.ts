/** One step of all meteors: they fall, strike the ship or reach the deck. */

import { exposeToConsole } from "../../core/console-names";
import { clock } from "../../core/loop/clock";
import { simulationSteps } from "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import { shipSeenAt } from "../../core/scene/space";
import { getHero, getPlayerHitRadius } from "../../core/state/lookups";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { playVirizaCrash } from "../../engine/audio/combat-sounds";
import { emitParticles } from "../../engine/effects/emitters";
import { updateVirizaHealthBar } from "../threats/health-bar";
import { updateVirizaVisuals } from "./meteor-trail";

/** Distance from the camera beyond which a meteor's looks change on every third step only. */
const NEAR = 12;
/** Height above or below the ship within which a meteor can touch it. */
const TOUCH_HEIGHT = 1.35;

/** One step of all meteors. */
export function updateObstacles(): void {
  const now = clock.now();
  const slow = ops.getShipAbilityModifiers(now).slowMultiplier ?? 1;
  const ownSlow = slow * (getHero().ability.slow ?? 1);
  const isLooksStep = simulationSteps() % 3 === 0;
  const list = run.obstacles;
  const count = list.length;
  for (let i = 0; i < count; i++) {
    const meteor = list[i] as VirizaRecord;
    // An earlier one's end may have ended this one too, or the run.
    if (run.obstacles !== list && !run.obstacles.includes(meteor)) continue;

    const { position } = meteor.mesh;
    const suppressed = now < (meteor.statusSuppressedUntil ?? 0);
    position.y -= meteor.speed * (meteor.isCopy ? slow : ownSlow) * (suppressed ? 0.56 : 1);
    position.x += meteor.drift * (suppressed ? 0.72 : 1);

    const isNear = position.distanceToSquared(stage.camera.position) <= NEAR * NEAR;
    turnRock(meteor, isNear ? 1 : 1 / 3);
    if (isNear || isLooksStep) updateVirizaVisuals(meteor, now);
    updateVirizaHealthBar(meteor);

    if (virizaHitsPlayer(meteor)) strikeShip(meteor);
    else if (position.y <= ops.getVirizaPlatformImpactY(meteor)) ops.detonateVirizaOnPlatform(meteor);
  }
}

/** The rock tumbles; a distant one slowly. */
function turnRock({ mesh }: VirizaRecord, pace: number): void {
  const rock = (mesh.userData.virizaVisual as VirizaVisual | undefined)?.rock;
  if (!rock) return;
  rock.rotation.x += 0.035 * pace;
  rock.rotation.y += 0.045 * pace;
}

/** Whether a meteor touches the ship. */
export function virizaHitsPlayer(item: VirizaRecord): boolean {
  const { position } = item.mesh;
  const ship = stage.player.position;
  if (Math.abs(position.y - ship.y) >= TOUCH_HEIGHT) return false;
  const reach = item.radius + getPlayerHitRadius();
  return (position.x - ship.x) ** 2 + (position.z - ship.z) ** 2 < reach * reach;
}

function strikeShip(meteor: VirizaRecord): void {
  emitParticles(shipSeenAt(), 34, 0xff4d4d);
  shakeCamera(0.36);
  playVirizaCrash(1.25);
  if (meteor.isBoss) ops.applyPlayerDamage(60, "Boss meteor smashed into your hull.", meteor);
  else ops.applyPlayerDamage(34, "Viriza impact damaged your hull.", meteor);
  ops.destroyViriza(meteor, false);
}

exposeToConsole({ virizaHitsPlayer, updateObstacles });
