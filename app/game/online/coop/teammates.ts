/** Draws the teammates' ships with their name tags, shots, abilities and dodges. */
import {
  ConeGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  RingGeometry,
  type Vector3,
} from "three";
import { paint } from "../../combat/ships/materials";
import { cssColour } from "../../core/browser/css-colour";
import { speak } from "../../core/browser/speak";
import { clock } from "../../core/loop/clock";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import type { ActionEvent, RoomPilot } from "../../core/online-messages";
import { ops } from "../../core/operations";
import { linearColor } from "../../core/scene/linear-colour";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { HEROES } from "../../core/tables";
import { SHIP_SEEN_HEIGHT } from "../../core/tables/constants";
import { emitEnergyRing, emitGlowFlash } from "../../engine/effects/emitters";
import { drawBillboard, drawDisc } from "../../engine/effects/light-shapes";
import { startEffect } from "../../engine/effects/timed-effects";
import { removeAndRetire } from "../../engine/scene/disposal";
import { FlightInterpolation } from "./flight-interpolation";
import { NameTag } from "./name-tag";
import { REVIVE_TIME, reviveProgress, updateRevive } from "./ship-down";
import { idleReason, squad } from "./squad";
import { showSquadBanner } from "./squad-banner";

const DEFAULT_COLOR = 0x49f5ff;
const RED = 0xff4d4d;
const GREEN = 0x34d399;
/** The pose of a downed ship. */
const DOWN = { roll: 0.7, pitch: 0.25, lift: -0.6 };
/** How far the name tag is above the ship. */
const TAG_HEIGHT = 1.1;
const HELP_BANNER_MS = 4000;
const SHOT_MS = 230;
/** Radius of each ring, up to the middle of its line. */
const FOOT_RING_RADIUS = 0.805;
const DOWN_RING_RADIUS = 1.075;
/** In the picture of the ring, its line is at this share of the radius. */
const RING_LINE = 0.9;
const ARC_SEGMENTS = 48;

/**
 * A missing accent or one of 0 falls through to the hero's colour, and an unknown hero gets the
 * default.
 */
export function colorOf(hero: string): number {
  const row = HEROES.find(({ id }) => id === hero);
  return row?.accent || row?.color || DEFAULT_COLOR;
}

/** Stands in for a ship whose model isn't loaded. */
function plainShip(color: number): Mesh {
  // The cone is built pointing up, and this turns its tip towards +z. The geometry is turned
  // instead of the mesh, because move() sets the mesh's rotation anew in each frame.
  const cone = new ConeGeometry(0.4, 1.4, 12).rotateX(Math.PI / 2);
  return new Mesh(cone, new MeshStandardMaterial({ color: paint(color), metalness: 0.5, roughness: 0.4 }));
}

/** The arc around a downed ship, which shows the progress of its revival. */
function reviveArc(): Mesh<RingGeometry> {
  // The ring is built upright and then laid flat on the deck. It starts at the side facing -z, and
  // its segments are stored in order around the circle, so drawing only the first ones gives a
  // growing arc.
  const geometry = new RingGeometry(1.25, 1.4, ARC_SEGMENTS, 1, Math.PI / 2, 2 * Math.PI).rotateX(-Math.PI / 2);
  const material = new MeshBasicMaterial({
    color: linearColor(GREEN),
    transparent: true,
    opacity: 0.95,
    depthWrite: false,
  });
  const arc = new Mesh(geometry, material);
  arc.position.y = 0.07;
  arc.visible = false;
  return arc;
}

/**
 * One teammate's ship. The constructor puts it into the scene, update() takes in the room's
 * states, and move() and drawRing() show them in each frame. Whoever drops a Teammate must call
 * dispose(), or its ship stays in the scene.
 */
class Teammate {
  /** On the deck, under the ship. */
  readonly holder = new Group();
  readonly ship: Object3D;
  readonly nameTag = new NameTag();
  readonly #arc = reviveArc();
  readonly flight = new FlightInterpolation();
  readonly color: number;
  /**
   * The start at minus infinity makes the dodge's age infinite, so no dodge is played before the
   * first one is reported.
   */
  dodge = { at: Number.NEGATIVE_INFINITY, side: 1 };

  constructor(public pilot: RoomPilot) {
    this.color = colorOf(pilot.hero);
    this.ship = services.virizaHdShips?.createRemote(pilot.hero) ?? plainShip(this.color);
    this.holder.name = "coopTeammate";
    this.holder.add(this.ship, this.nameTag.sprite, this.#arc);
    stage.scene.add(this.holder);
  }

  /** Call it with each state of the room. */
  update(pilot: RoomPilot, now: number): void {
    // This must be read before the pilot is replaced, as only the change from flying to down calls
    // for help. A teammate who is already down when the ship is created causes no banner, because
    // the constructor has stored that same state.
    const wasDown = this.pilot.downed;
    this.pilot = pilot;
    if (pilot.downed && !wasDown && isPlaying() && ops.isFlyingWithSquad() && !run.isDown) this.#callForHelp();
    const { name, health, position, yaw, roll, heardAt } = pilot;
    this.flight.add({ x: position.x, z: position.z, yaw, roll }, now, heardAt);
    const reason = idleReason(pilot);
    this.nameTag.update(reason ? `${name} · ${reason}` : name, health, this.color);
  }

  #callForHelp(): void {
    const title = `${this.pilot.name} is down`;
    const text = "Stay close to the ship to revive it";
    speak(`${title}. ${text}.`, HELP_BANNER_MS);
    ops.showBanner({
      id: "coopMateDown",
      about: "danger",
      title,
      text,
      color: "var(--danger)",
      ms: HELP_BANNER_MS,
      // Reads the pilot through the class, because update() replaces the object. A pilot captured
      // here would stay down forever.
      isTrue: () => this.pilot.downed && !run.isDown,
    });
  }

  /** Call it in each frame. */
  move(now: number): void {
    const { holder, ship, nameTag, pilot } = this;
    const pose = this.flight.poseAt(now);
    if (!pose) return;
    holder.position.set(pose.x, 0, pose.z);
    // The ship bobs by up to 0.05, about once in 3.1 s. Adding x shifts the phase, so ships at
    // different places don't move in step.
    const hover = 0.05 * Math.sin(0.002 * now + pose.x);
    if (pilot.downed) {
      ship.position.set(0, SHIP_SEEN_HEIGHT + DOWN.lift + hover, 0);
      ship.rotation.set(DOWN.pitch, pose.yaw, DOWN.roll, "YXZ");
      // A ship that goes down in the middle of a dodge would otherwise keep its stretched shape.
      ship.scale.setScalar(1);
    } else {
      const move = services.virizaHdShips?.dodgeMove(pilot.hero);
      const age = now - this.dodge.at;
      const dodge = move && age < move.ms ? move.pose(age / move.ms, this.dodge.side) : undefined;
      // With this order, pitch and roll act on the ship's own axes after it has been turned by its
      // yaw.
      ship.rotation.set(dodge?.pitch ?? 0, pose.yaw, pose.roll + (dodge?.roll ?? 0), "YXZ");
      ship.position.set(0, SHIP_SEEN_HEIGHT + hover, 0);
      ship.scale.setScalar(1);
      if (dodge) {
        // The lunge follows the ship's own axes, so the rotation must be set first. It is added to
        // the position, which is why that is reset in each frame; otherwise the lunges would add
        // up.
        ship.translateX(dodge.lungeX).translateZ(dodge.lungeZ);
        // At a stretch of 1 the ship is twice as long and 0.65 as wide.
        const width = 1 - 0.35 * dodge.stretch;
        ship.scale.set(width, width, 1 + dodge.stretch);
      }
    }
    nameTag.place(ship.position.y + TAG_HEIGHT);
  }

  /** Draws the ring on the deck under the ship. If the ship is down, the ring is red, with the progress of its revival. */
  drawRing(now: number): void {
    const { x, z } = this.holder.position;
    const progress = this.pilot.downed ? (reviveProgress.get(this.pilot.id) ?? 0) / REVIVE_TIME : 0;
    this.#arc.visible = progress > 0;
    // Each segment has two triangles, so six indices. Half the revival draws 24 of the 48
    // segments, or 144 indices. Rounding up shows a first segment as soon as there is any
    // progress.
    this.#arc.geometry.setDrawRange(0, 6 * Math.ceil(progress * ARC_SEGMENTS));
    if (!this.pilot.downed) {
      // The line lies inside the picture's edge, so the disc is drawn larger: 0.805 / 0.9 is about
      // 0.894, which puts the line at 0.805.
      drawDisc("ring", at(x, 0.05, z), FOOT_RING_RADIUS / RING_LINE, this.color, 0.5);
      return;
    }
    const pulse = 1 + 0.08 * Math.sin(0.004 * now);
    drawDisc("ring", at(x, 0.06, z), (DOWN_RING_RADIUS * pulse) / RING_LINE, RED, 0.55 + 0.35 * Math.sin(0.008 * now));
  }

  /** Where the ship is drawn, in world coordinates. */
  shipPosition(): Vector3 {
    // getWorldPosition writes into the vector it is given. The clone keeps the ship's local
    // position intact and gives the caller a vector of its own.
    return this.ship.getWorldPosition(this.ship.position.clone());
  }

  dispose(): void {
    this.nameTag.dispose();
    removeAndRetire({ mesh: this.holder });
  }
}

const point = { x: 0, y: 0, z: 0 };

/** Reuses one object, because this runs in each frame. */
const at = (x: number, y: number, z: number) => Object.assign(point, { x, y, z });

const teammates = new Map<string, Teammate>();

export const teammateCount = () => teammates.size;

/** Adds, updates and removes ships after the squad has changed. */
export function syncTeammates(): void {
  const flying = new Set<string>();
  const now = clock.now();
  for (const pilot of squad.mates) {
    // A pilot in the lobby isn't added to flying, so the second loop removes the ship left from
    // their run.
    if (!pilot.ready) continue;
    flying.add(pilot.id);
    let mate = teammates.get(pilot.id);
    // Model and colour are chosen in the constructor, so another hero needs a new Teammate, whose
    // flight data starts afresh.
    if (mate && mate.pilot.hero !== pilot.hero) {
      mate.dispose();
      mate = undefined;
    }
    mate ??= new Teammate(pilot);
    teammates.set(pilot.id, mate);
    mate.update(pilot, now);
  }
  for (const [id, mate] of teammates) {
    if (flying.has(id)) continue;
    mate.dispose();
    teammates.delete(id);
  }
}

let drawnAt = 0;

/** Call it in each frame. */
export function moveTeammates(now: number): void {
  const frameMs = now - drawnAt;
  // Noted even while the ships are hidden, so that their return doesn't count the hidden time as
  // one long frame of revival.
  drawnAt = now;
  const areVisible = ops.isFlyingWithSquad();
  for (const [id, mate] of teammates) {
    mate.holder.visible = areVisible;
    if (!areVisible) continue;
    mate.move(now);
    // Comes after move(), so that the revival is measured from the place where the ship is drawn
    // in this frame.
    updateRevive(id, mate.pilot.downed, mate.holder.position, frameMs);
  }
}

on("draw", (now) => {
  for (const mate of teammates.values()) if (mate.holder.visible) mate.drawRing(now);
});

/** Shows a teammate's shot, ability or dodge. */
export function showAction(id: string, [, action, x, y, z]: ActionEvent): void {
  const mate = teammates.get(id);
  if (!mate || !ops.isFlyingWithSquad()) return;
  const { color, pilot } = mate;
  if (action === "s") {
    const start = mate.shipPosition();
    const end = start.clone().set(x, y, z);
    // The glow needs a vector of its own, because lerpVectors overwrites it in each step while
    // start and end must stay fixed.
    const position = start.clone();
    startEffect(
      SHOT_MS,
      (t) => drawBillboard("glow", position.lerpVectors(start, end, t), 0.25, color),
      () => emitGlowFlash(end, color, 0.3, 8),
    );
  } else if (action === "a") {
    const position = mate.shipPosition();
    emitEnergyRing({ x: position.x, y: 0.2, z: position.z }, color, 0.9, 0.06);
    emitGlowFlash(position, color, 1.2, 18);
    const ability = services.VirizaAbilitiesV2?.get(pilot.hero).name ?? "ability";
    showSquadBanner(pilot.name, ability, cssColour(color));
  } else if (action === "d") {
    // Only notes the dodge; move() plays it from this time on. The side comes from the ship's roll
    // in the last state, and a level ship counts as 1.
    mate.dodge = { at: clock.now(), side: pilot.roll >= 0 ? 1 : -1 };
  }
}
