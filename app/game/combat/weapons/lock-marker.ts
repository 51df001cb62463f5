/**
 * The marker round the target that the guns work on: a ring in the gun's colour with the target's health round it, gold
 * and double where the pilot has chosen the target, and inside it what the gun has built up.
 */
import {
  type BufferGeometry,
  CanvasTexture,
  type ColorRepresentation,
  DoubleSide,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  RingGeometry,
  Sprite,
  SpriteMaterial,
} from "three";
import { mergeGeometries } from "three/examples/jsm/utils/BufferGeometryUtils.js";
import { cssColour } from "../../core/browser/css-colour";
import { isRunGoing } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { getWeapon } from "../../core/state/lookups";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { isCombatTargetActive } from "../threats/targets";
import { lastShot } from "./last-shot";
import { manualLock } from "./target-choice";
import { FIRING_MS, meter, meterText, readMeter } from "./weapon-meter";

const GOLD = 0xffc23a;
const SEGMENTS = 48;
/** Opacities of the parts while the marker is whole. */
const RING = 0.75;
const MANUAL = 0.9;
const TICKS = 0.95;
/** Share of them on a boss, whose hull and health bar come first. */
const ON_BOSS = 0.35;

function part(geometry: BufferGeometry, color: ColorRepresentation): Mesh<BufferGeometry, MeshBasicMaterial> {
  const look = {
    transparent: true,
    opacity: 0,
    depthTest: false,
    depthWrite: false,
    side: DoubleSide,
    forceSinglePass: true, // else each part is drawn twice, its shader looked up anew each time
    toneMapped: false,
  };
  const mesh = new Mesh(geometry, new MeshBasicMaterial({ color, ...look }));
  mesh.renderOrder = DRAW_ORDER.lock + 1;
  mesh.frustumCulled = false;
  return mesh;
}

const annulus = (inner: number, outer: number) => new RingGeometry(inner, outer, SEGMENTS);
/** Begins at the top, and can be drawn in part. */
const arc = (inner: number, outer: number) => new RingGeometry(inner, outer, SEGMENTS, 1, Math.PI / 2);

/** Four plates round the ring that point at its middle. */
function ticks(): BufferGeometry {
  const plates = [0, 1, 2, 3].map((quarter) =>
    new PlaneGeometry(0.06, 0.26).translate(0, 1.42, 0).rotateZ((quarter * Math.PI) / 2),
  );
  return mergeGeometries(plates);
}

function buildMarker() {
  const canvas = document.createElement("canvas");
  canvas.width = 256;
  canvas.height = 64;
  const texture = new CanvasTexture(canvas);
  const material = new SpriteMaterial({
    map: texture,
    opacity: 0,
    depthTest: false,
    depthWrite: false,
    toneMapped: false,
  });
  const label = new Sprite(material);
  label.position.y = 1.75;
  label.scale.set(2.2, 0.55, 1);
  label.renderOrder = DRAW_ORDER.lock + 1;
  label.frustumCulled = false;
  label.onAfterRender = () => {
    isReady = true;
  };
  const parts = {
    ring: part(annulus(0.92, 1), 0x49e2ff),
    outer: part(annulus(1.22, 1.26), GOLD),
    ticks: part(ticks(), GOLD),
    health: part(arc(1.05, 1.15), 0x7dff9a),
    charge: part(arc(0.7, 0.84), 0xffffff),
    label,
  };
  const group = new Group();
  group.name = "virizaLockMarker";
  group.renderOrder = DRAW_ORDER.lock;
  group.add(...Object.values(parts));
  return { group, ...parts, texture, brush: canvas.getContext("2d") as CanvasRenderingContext2D };
}

let marker: ReturnType<typeof buildMarker> | undefined;
/** It is drawn once unseen, so that the first lock of a fight holds up no frame. */
let isReady = false;
/** The target that it is on; one that has died keeps it until it has faded. */
let target: CombatTarget | null = null;
let fade = 0;

on("runFrame", (now, frameScale) => {
  if (!stage.scene || !stage.camera) return;
  marker ??= buildMarker();
  if (marker.group.parent !== stage.scene) stage.scene.add(marker.group);
  if (!isReady) return;

  const manual = run.gameRunning ? manualLock(now) : null;
  const chosen = manual ?? gunTarget(now);
  if (chosen) target = chosen;
  // In a break and after the run the clock stands, but the marker still goes.
  fade += ((chosen ? 1 : 0) - fade) * (1 - 0.75 ** (isRunGoing() ? frameScale : 1));
  marker.group.visible = target !== null && fade >= 0.02;
  if (target && marker.group.visible) showOn(marker, target, target === manual, now);
  else target = null;
});

/** What the guns are being charged for, or have fired at just now. */
function gunTarget(now: number): CombatTarget | null {
  if (!run.gameRunning) return null;
  const { press, chargeTarget, lastTarget, lastAt } = lastShot;
  const worked = press && chargeTarget ? chargeTarget : now - lastAt < FIRING_MS ? lastTarget : null;
  return isCombatTargetActive(worked) ? worked : null;
}

/** The marker stands a little off what can be hit. */
const radiusOf = ({ radius }: CombatTarget) => Math.min(3, Math.max(0.35, 1.5 * radius));

function showOn(parts: NonNullable<typeof marker>, item: CombatTarget, isManual: boolean, now: number): void {
  const { group, ring, outer, ticks: plates, health, charge, label } = parts;
  group.position.copy(item.mesh.position);
  group.quaternion.copy(stage.camera.quaternion);
  group.scale.setScalar(radiusOf(item) * (isManual ? 1.1 : 1) * (1 + 0.05 * Math.sin(0.008 * now)));

  const shown = fade * ("isBoss" in item && item.isBoss && !isManual ? ON_BOSS : 1);
  const hasMeter = run.gameRunning && readMeter(item, now);
  const { color } = getWeapon();
  ring.material.color.set(isManual ? GOLD : color === 0xffffff ? 0xffd34f : color);
  ring.material.opacity = shown * (hasMeter ? Math.min(1, RING + 0.25 * meter.share) : RING);
  ring.rotation.z = 0.0012 * now;
  outer.visible = plates.visible = isManual;
  outer.material.opacity = MANUAL * fade;
  plates.material.opacity = TICKS * fade;
  plates.rotation.z = -0.002 * now;

  const left = item.health / Math.max(1, item.maxHealth || item.health);
  drawShare(health, Math.max(0.02, left));
  health.material.color.set(left > 0.5 ? 0x7dff9a : left > 0.25 ? 0xffd166 : 0xff5a5a);
  health.material.opacity = MANUAL * shown;

  charge.visible = hasMeter && meter.share > 0.01;
  label.visible = hasMeter;
  if (!hasMeter) return;
  drawShare(charge, meter.share);
  charge.material.color.set(meter.color);
  charge.material.opacity = 0.95 * fade * (meter.share >= 1 ? 0.6 + 0.4 * Math.sin(0.03 * now) : 1);
  (label.material as Material).opacity = fade;
  writeLabel(parts);
}

/** Draws an arc as far as it goes. */
function drawShare({ geometry }: Mesh, share: number): void {
  geometry.setDrawRange(0, 6 * Math.round(SEGMENTS * Math.min(1, share)));
}

const written = { word: "", number: 0, color: 0 };

function writeLabel({ brush, texture }: NonNullable<typeof marker>): void {
  const { word, number, color } = meter;
  if (word === written.word && number === written.number && color === written.color) return;
  Object.assign(written, { word, number, color });
  const text = meterText();
  brush.clearRect(0, 0, 256, 64);
  brush.font = "700 34px system-ui, sans-serif";
  brush.textAlign = "center";
  brush.textBaseline = "middle";
  brush.lineWidth = 6;
  brush.strokeStyle = "rgb(0 0 0 / 75%)";
  brush.strokeText(text, 128, 33);
  brush.fillStyle = cssColour(color);
  brush.fillText(text, 128, 33);
  texture.needsUpdate = true;
}
