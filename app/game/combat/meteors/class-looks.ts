/** The look of meteor classes: a colour, a glowing ring around the rock, and a trail of smoke for some. */
import { Group, Mesh, type MeshBasicMaterial, TorusGeometry } from "three";
import { linearHex } from "../../core/scene/linear-colour";
import type { VirizaRecord } from "../../core/state/records";
import { randomBetween } from "../../core/values/random";
import { emitPuff } from "../../engine/effects/particles";
import {
  addProjectileHalo,
  getProjectileFxBasicMaterial,
  getProjectileFxGeometry,
} from "../../engine/effects/shared-materials";
import { drawInBatch } from "../../engine/effects/shot-batch";
import { paintMeteor } from "./meteor-look";
import type { SpecialVirizaProfile } from "./meteor-spawn";
import type { MeteorClass } from "./special-meteors.data";

declare module "../../core/state/records" {
  interface VirizaRecord {
    /** The ring and glow of its class. */
    badge?: Group;
    /** When it left its last puff of smoke. */
    lastSpecialTrailAt?: number;
  }
}

/**
 * A torus stands upright in the XY plane, so a quarter turn about X lays it flat around the rock.
 */
const ring = () => new TorusGeometry(0.72, 0.022, 4, 36).rotateX(Math.PI / 2);
const PUFF_GAP_MS = 55;
const SMOKE = 0x6b7280;

/** Badges of the same colour share their materials, so they pulse together. */
export function addClassLook(meteor: VirizaRecord, color: number): void {
  paintMeteor(meteor, color);
  const badge = new Group();
  badge.userData.specialVirizaBadge = true;
  const light = getProjectileFxBasicMaterial(linearHex(color), 0.75);
  badge.add(new Mesh(getProjectileFxGeometry("class badge", ring), light));
  addProjectileHalo(badge, color, 0.85, 0.48).position.y = 0.28;
  meteor.badge = badge;
  // As a child of the rock's mesh, the badge follows its position and also takes on its turning
  // and scale.
  meteor.mesh.add(badge);
  drawInBatch(badge);
}

/**
 * Meteors that never went through addClassLook have no badge and are skipped.
 */
export function animateBadge(meteor: VirizaRecord, now: number): void {
  const { badge } = meteor;
  if (!badge) return;
  const { longTrail, leavesHazard, color } = meteor.specialVirizaProfile as SpecialVirizaProfile & Partial<MeteorClass>;
  // The tilt is computed from the time, but the turn about Y adds up per call: at 0.035 radians a
  // full turn takes about 180 calls, with a long trail about 90.
  badge.rotation.set(0.35 * Math.sin(now * 0.0013), badge.rotation.y + (longTrail ? 0.07 : 0.035), 0.35);
  // The opacity swings between 0.36 and 0.7, and a pulse takes about 450 ms.
  const opacity = 0.36 + 0.34 * Math.abs(Math.sin(0.007 * now));
  // Several meteors may write to the same shared material. That does no harm, because the value
  // depends on the time alone and not on the meteor.
  for (const light of badge.children) ((light as Mesh).material as MeshBasicMaterial).opacity = opacity;
  // A meteor without an earlier puff counts from 0. There is at most one puff per call, however
  // long the last one was ago.
  if (!(longTrail || leavesHazard) || now - (meteor.lastSpecialTrailAt ?? 0) <= PUFF_GAP_MS) return;
  meteor.lastSpecialTrailAt = now;
  leavePuff(meteor, Boolean(longTrail), leavesHazard ? color : SMOKE);
}

/**
 * One object serves all puffs. leavePuff overwrites what varies, while the upward speed and the
 * opacity keep the values set here.
 */
const puff = { x: 0, y: 0, z: 0, vx: 0, vy: 0.018, vz: 0, size: 0, growth: 0, life: 0, color: 0, opacity: 0.28 };

function leavePuff({ mesh }: VirizaRecord, isLong: boolean, color: number): void {
  const { x, y, z } = mesh.position;
  puff.x = x + randomBetween(-0.16, 0.16);
  puff.y = y + 0.45;
  puff.z = z + randomBetween(-0.16, 0.16);
  puff.vx = randomBetween(-0.015, 0.015);
  puff.vz = randomBetween(-0.015, 0.015);
  puff.size = isLong ? 0.16 : 0.11;
  puff.growth = isLong ? 0.018 : 0.012;
  puff.life = isLong ? 58 : 46;
  puff.color = color;
  emitPuff(puff);
}
