/** Runs the simulation step of all meteors: they fall, hit the player's ship or land on the deck. */

import { exposeToConsole } from "../../core/console-names";
import { contained } from "../../core/contained";
import { clock } from "../../core/loop/clock";
import { simulationSteps } from "../../core/loop/frame-loop";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { getPlayerHitRadius } from "../../core/state/lookups";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { run, shakeCamera } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { playVirizaCrash } from "../../engine/audio/combat-sounds";
import { emitParticles } from "../../engine/effects/emitters";
import { fallSpeed } from "../threats/fall-speed";
import { updateVirizaHealthBar } from "../threats/health-bar";
import { getVirizaPlatformImpactY } from "../threats/impact-height";
import { updateVirizaVisuals } from "./meteor-trail";

/** The visuals of meteors farther from the camera than this are updated only on every third step. */
const NEAR = 12;
/** The maximum difference in height at which a meteor can hit the ship. */
const HIT_HEIGHT = 1.35;

export function updateObstacles(): void {
  const now = clock.now();
  const slow = ops.getShipAbilityModifiers(now).slowMultiplier ?? 1;
  const isVisualStep = simulationSteps() % 3 === 0;
  const list = run.obstacles;
  const count = list.length;
  for (let i = 0; i < count; i++) {
    const meteor = list[i] as VirizaRecord;
    // An earlier meteor may have destroyed this one, or ended the run.
    if (run.obstacles !== list && !run.obstacles.includes(meteor)) continue;
    stepMeteor(meteor, now, slow, isVisualStep);
  }
}

/** One broken meteor must not stop the others. */
const stepMeteor = contained(
  "A meteor's step",
  (meteor: VirizaRecord, now: number, slow: number, isVisualStep: boolean) => {
    const { position } = meteor.mesh;
    const suppressed = now < (meteor.statusSuppressedUntil ?? 0);
    position.y -= fallSpeed(meteor) * slow * (suppressed ? 0.56 : 1);
    position.x += meteor.drift * (suppressed ? 0.72 : 1);

    const isNear = position.distanceToSquared(stage.camera.position) <= NEAR * NEAR;
    spinRock(meteor, isNear ? 1 : 1 / 3);
    if (isNear || isVisualStep) updateVirizaVisuals(meteor, now);
    updateVirizaHealthBar(meteor);

    if (virizaHitsPlayer(meteor)) hitShip(meteor);
    else if (position.y <= getVirizaPlatformImpactY(meteor)) ops.detonateVirizaOnPlatform(meteor);
  },
);

function spinRock({ mesh }: VirizaRecord, speed: number): void {
  const rock = (mesh.userData.virizaVisual as VirizaVisual | undefined)?.rock;
  if (!rock) return;
  rock.rotation.x += 0.035 * speed;
  rock.rotation.y += 0.045 * speed;
}

/** Whether a meteor hits the player's ship. */
function virizaHitsPlayer(item: VirizaRecord): boolean {
  const { position } = item.mesh;
  const ship = stage.player.position;
  if (Math.abs(position.y - ship.y) >= HIT_HEIGHT) return false;
  const reach = item.radius + getPlayerHitRadius();
  return (position.x - ship.x) ** 2 + (position.z - ship.z) ** 2 < reach * reach;
}

function hitShip(meteor: VirizaRecord): void {
  emitParticles(visibleShipPosition(), 34, 0xff4d4d);
  shakeCamera(0.36);
  playVirizaCrash(1.25);
  if (meteor.isBoss) ops.applyPlayerDamage(60, "Boss meteor smashed into your hull.", meteor);
  else ops.applyPlayerDamage(34, "Viriza impact damaged your hull.", meteor);
  ops.destroyViriza(meteor, false);
}

exposeToConsole({ virizaHitsPlayer, updateObstacles });
