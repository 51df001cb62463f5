/**
 * The marker on the guns' target: a ring in the gun's colour, with the target's health around it and the gun's charge
 * or focus inside it. If the pilot has locked the target, the marker is gold and has a second ring.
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
import { isCombatActive } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { DRAW_ORDER } from "../../core/scene/draw-order";
import { getWeapon } from "../../core/state/lookups";
import type { CombatTarget } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { fadeOverShip } from "../../engine/effects/ship-fade";
import { isCombatTargetActive } from "../threats/targets";
import { gunState } from "./gun-state";
import { manualLock } from "./target-choice";
import { FIRING_MS, meter, meterText, readMeter } from "./weapon-meter";

const GOLD = 0xffc23a;
const SEGMENTS = 48;
const RING_OPACITY = 0.75;
const MANUAL_OPACITY = 0.9;
const TICKS_OPACITY = 0.95;
/** Factor on the opacity for bosses. Nothing should cover their hull, and their health has its own bars. */
const BOSS_OPACITY = 0.1;

function part(geometry: BufferGeometry, color: ColorRepresentation): Mesh<BufferGeometry, MeshBasicMaterial> {
  const look = {
    transparent: true,
    opacity: 0,
    depthTest: false,
    depthWrite: false,
    side: DoubleSide,
    forceSinglePass: true, // otherwise each part takes two draw calls, and a shader lookup for each
    toneMapped: false,
  };
  const mesh = new Mesh(geometry, fadeOverShip(new MeshBasicMaterial({ color, ...look })));
  mesh.renderOrder = DRAW_ORDER.lock + 1;
  mesh.frustumCulled = false;
  return mesh;
}

const annulus = (inner: number, outer: number) => new RingGeometry(inner, outer, SEGMENTS);
/** Starts at the top, and can be drawn partially. */
const arc = (inner: number, outer: number) => new RingGeometry(inner, outer, SEGMENTS, 1, Math.PI / 2);

/** Four marks around the ring that point to its centre. */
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
  return { group, ...parts, texture, context: canvas.getContext("2d") as CanvasRenderingContext2D };
}

let marker: ReturnType<typeof buildMarker> | undefined;
/** The marker is drawn once while it is invisible, so that its first use doesn't cause a slow frame. */
let isReady = false;
/** The marked target. The marker stays on a destroyed target until it has faded out. */
let target: CombatTarget | null = null;
/** 0 to 1. */
let visibility = 0;

on("runFrame", (now, frameScale) => {
  if (!stage.scene || !stage.camera) return;
  marker ??= buildMarker();
  if (marker.group.parent !== stage.scene) stage.scene.add(marker.group);
  if (!isReady) return;

  const manual = run.gameRunning ? manualLock(now) : null;
  const chosen = manual ?? gunTarget(now);
  if (chosen) target = chosen;
  // Between waves and after a run, `frameScale` is 0, but the marker still has to fade out.
  visibility += ((chosen ? 1 : 0) - visibility) * (1 - 0.75 ** (isCombatActive() ? frameScale : 1));
  marker.group.visible = target !== null && visibility >= 0.02;
  if (target && marker.group.visible) showOn(marker, target, target === manual, now);
  else target = null;
});

/** The target of a charging shot, or the one that the guns have just fired at. */
function gunTarget(now: number): CombatTarget | null {
  if (!run.gameRunning) return null;
  const { press, chargeTarget, lastTarget, lastAt } = gunState;
  const current = press && chargeTarget ? chargeTarget : now - lastAt < FIRING_MS ? lastTarget : null;
  return isCombatTargetActive(current) ? current : null;
}

/** The marker's radius: a little larger than the target's hit radius. */
const radiusOf = ({ radius }: CombatTarget) => Math.min(3, Math.max(0.35, 1.5 * radius));

function showOn(parts: NonNullable<typeof marker>, item: CombatTarget, isManual: boolean, now: number): void {
  const { group, ring, outer, ticks: plates, health, charge, label } = parts;
  group.position.copy(item.mesh.position);
  group.quaternion.copy(stage.camera.quaternion);
  group.scale.setScalar(radiusOf(item) * (isManual ? 1.1 : 1) * (1 + 0.05 * Math.sin(0.008 * now)));

  const opacity = visibility * ("isBoss" in item && item.isBoss && !isManual ? BOSS_OPACITY : 1);
  const hasMeter = run.gameRunning && readMeter(item, now);
  const { color } = getWeapon();
  ring.material.color.set(isManual ? GOLD : color === 0xffffff ? 0xffd34f : color);
  ring.material.opacity = opacity * (hasMeter ? Math.min(1, RING_OPACITY + 0.25 * meter.share) : RING_OPACITY);
  ring.rotation.z = 0.0012 * now;
  outer.visible = plates.visible = isManual;
  outer.material.opacity = MANUAL_OPACITY * visibility;
  plates.material.opacity = TICKS_OPACITY * visibility;
  plates.rotation.z = -0.002 * now;

  const left = item.health / Math.max(1, item.maxHealth || item.health);
  showArc(health, Math.max(0.02, left));
  health.material.color.set(left > 0.5 ? 0x7dff9a : left > 0.25 ? 0xffd166 : 0xff5a5a);
  health.material.opacity = MANUAL_OPACITY * opacity;

  charge.visible = hasMeter && meter.share > 0.01;
  label.visible = hasMeter;
  if (!hasMeter) return;
  showArc(charge, meter.share);
  charge.material.color.set(meter.color);
  charge.material.opacity = 0.95 * visibility * (meter.share >= 1 ? 0.6 + 0.4 * Math.sin(0.03 * now) : 1);
  (label.material as Material).opacity = visibility;
  writeLabel(parts);
}

/** Shows this share of an arc. */
function showArc({ geometry }: Mesh, share: number): void {
  geometry.setDrawRange(0, 6 * Math.round(SEGMENTS * Math.min(1, share)));
}

/** What the label's texture shows now. */
const drawn = { word: "", number: 0, color: 0 };

function writeLabel({ context, texture }: NonNullable<typeof marker>): void {
  const { word, number, color } = meter;
  if (word === drawn.word && number === drawn.number && color === drawn.color) return;
  Object.assign(drawn, { word, number, color });
  const text = meterText();
  context.clearRect(0, 0, 256, 64);
  context.font = "700 34px system-ui, sans-serif";
  context.textAlign = "center";
  context.textBaseline = "middle";
  context.lineWidth = 6;
  context.strokeStyle = "rgb(0 0 0 / 75%)";
  context.strokeText(text, 128, 33);
  context.fillStyle = cssColour(color);
  context.fillText(text, 128, 33);
  texture.needsUpdate = true;
}
