/** The teammates' ships over the deck: where they fly, how they are, and what they do. */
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
import { speak } from "../../core/browser/spoken";
import { clock } from "../../core/loop/clock";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops } from "../../core/operations";
import { lightOf } from "../../core/scene/light-colour";
import { services } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { HEROES } from "../../core/tables";
import { SHIP_SEEN_HEIGHT } from "../../core/tables/constants";
import { emitEnergyRing, emitGlowFlash } from "../../engine/effects/emitters";
import { face, lay } from "../../engine/effects/lights";
import { fx } from "../../engine/effects/timed-effects";
import { removeAndRetire } from "../../engine/scene/disposal";
import { FlightTrack } from "./flight-track";
import { NamePlate } from "./name-plate";
import { showNews } from "./news";
import { helpMate, REVIVE_TIME, reviving } from "./ship-down";
import { type SquadPilot, squad } from "./squad";
import type { ActTold } from "./world-events";

const UNKNOWN = 0x49f5ff;
const RED = 0xff4d4d;
const GREEN = 0x34d399;
/** A ship that is down lies like this. */
const DOWN = { roll: 0.7, pitch: 0.25, lift: -0.6 };
/** Of its plate's lower edge, over the ship. */
const NAME_HEIGHT = 1.1;
const HELP_MS = 4000;
const SHOT_MS = 230;
/** The middle of the line that each ring is drawn by, in units of the deck. */
const FOOT_RING = 0.805;
const DOWN_RING = 1.075;
/** Pieces of the circle that closes while somebody helps. */
const ARC_PIECES = 48;
/** A ring's line runs at so much of its radius. */
const LINE = 0.9;

export function colorOf(hero = ""): number {
  const row = HEROES.find(({ id }) => id === hero);
  return row?.accent || row?.color || UNKNOWN;
}

/** Flies in place of a hull whose model is not there. */
function plainShip(color: number): Mesh {
  const cone = new ConeGeometry(0.4, 1.4, 12).rotateX(Math.PI / 2);
  return new Mesh(cone, new MeshStandardMaterial({ color: paint(color), metalness: 0.5, roughness: 0.4 }));
}

/** Lies round a ship that is down, and closes from the far side as help comes. */
function helpArc(): Mesh<RingGeometry> {
  const shape = new RingGeometry(1.25, 1.4, ARC_PIECES, 1, Math.PI / 2, 2 * Math.PI).rotateX(-Math.PI / 2);
  const light = new MeshBasicMaterial({ color: lightOf(GREEN), transparent: true, opacity: 0.95, depthWrite: false });
  const arc = new Mesh(shape, light);
  arc.position.y = 0.07;
  arc.visible = false;
  return arc;
}

class Teammate {
  /** On the deck, at the ship's place; the ship itself hovers over it. */
  readonly holder = new Group();
  readonly ship: Object3D;
  readonly plate = new NamePlate();
  readonly #arc = helpArc();
  readonly track = new FlightTrack();
  readonly color: number;
  dodge = { at: Number.NEGATIVE_INFINITY, side: 1 };

  constructor(public pilot: SquadPilot) {
    const hero = pilot.hero ?? "";
    this.color = colorOf(hero);
    this.ship = services.virizaHdShips?.createRemote(hero) ?? plainShip(this.color);
    this.holder.name = "coopTeammate";
    this.holder.add(this.ship, this.plate.sprite, this.#arc);
    stage.scene.add(this.holder);
  }

  hear(pilot: SquadPilot, now: number): void {
    const wasDown = this.pilot.downed;
    this.pilot = pilot;
    if (pilot.downed && !wasDown && isPlaying() && ops.isInCompany() && !run.isDown) this.#callForHelp();
    const { position: { x = 0, z = 0 } = {}, yaw = 0, roll = 0 } = pilot;
    this.track.add({ x, z, yaw, roll }, now, pilot.heardAt);
    this.plate.write(pilot.name || "Pilot", pilot.health ?? 100, this.color);
  }

  #callForHelp(): void {
    const title = `${this.pilot.name || "A teammate"} is down`;
    const text = "Stay close to the ship to revive it";
    speak(`${title}. ${text}.`, HELP_MS);
    ops.showBanner({
      id: "coopMateDown",
      about: "danger",
      title,
      text,
      color: "var(--danger)",
      ms: HELP_MS,
      isTrue: () => this.pilot.downed === true && !run.isDown,
    });
  }

  /** One drawn frame. */
  fly(now: number): void {
    const { holder, ship, plate, pilot } = this;
    const place = this.track.draw(now);
    if (!place) return;
    holder.position.set(place.x, 0, place.z);
    const hover = 0.05 * Math.sin(0.002 * now + place.x);
    if (pilot.downed) {
      ship.position.set(0, SHIP_SEEN_HEIGHT + DOWN.lift + hover, 0);
      ship.rotation.set(DOWN.pitch, place.yaw, DOWN.roll, "YXZ");
      ship.scale.setScalar(1);
    } else {
      const move = services.virizaHdShips?.dodgeMove(pilot.hero ?? "");
      const age = now - this.dodge.at;
      const pose = move && age < move.ms ? move.pose(age / move.ms, this.dodge.side) : undefined;
      ship.rotation.set(pose?.pitch ?? 0, place.yaw, place.roll + (pose?.roll ?? 0), "YXZ");
      ship.position.set(0, SHIP_SEEN_HEIGHT + hover, 0);
      ship.scale.setScalar(1);
      if (pose) {
        ship.translateX(pose.lungeX).translateZ(pose.lungeZ);
        const thin = 1 - 0.35 * pose.stretch;
        ship.scale.set(thin, thin, 1 + pose.stretch);
      }
    }
    plate.hover(ship.position.y + NAME_HEIGHT);
  }

  /** What lies round its foot: its colour, or the call for help and how far that has come. */
  light(now: number): void {
    const { x, z } = this.holder.position;
    const help = this.pilot.downed ? (reviving.get(this.pilot.id) ?? 0) / REVIVE_TIME : 0;
    this.#arc.visible = help > 0;
    this.#arc.geometry.setDrawRange(0, 6 * Math.ceil(help * ARC_PIECES));
    if (!this.pilot.downed) {
      lay("ring", at(x, 0.05, z), FOOT_RING / LINE, this.color, 0.5);
      return;
    }
    const beat = 1 + 0.08 * Math.sin(0.004 * now);
    lay("ring", at(x, 0.06, z), (DOWN_RING * beat) / LINE, RED, 0.55 + 0.35 * Math.sin(0.008 * now));
  }

  /** A place over the deck where the ship is seen. */
  seen(): Vector3 {
    return this.ship.getWorldPosition(this.ship.position.clone());
  }

  leave(): void {
    this.plate.dispose();
    removeAndRetire({ mesh: this.holder });
  }
}

const spot = { x: 0, y: 0, z: 0 };

const at = (x: number, y: number, z: number) => Object.assign(spot, { x, y, z });

const teammates = new Map<string, Teammate>();

export const teammateCount = () => teammates.size;

/** The ships of those who fly, as the room has just told of them. */
export function followTeammates(): void {
  const flying = new Set<string>();
  const now = clock.now();
  for (const pilot of squad.mates) {
    if (!pilot.ready) continue;
    flying.add(pilot.id);
    let mate = teammates.get(pilot.id);
    if (mate && mate.pilot.hero !== pilot.hero) {
      mate.leave();
      mate = undefined;
    }
    mate ??= new Teammate(pilot);
    teammates.set(pilot.id, mate);
    mate.hear(pilot, now);
  }
  for (const [id, mate] of teammates) {
    if (flying.has(id)) continue;
    mate.leave();
    teammates.delete(id);
  }
}

let drawnAt = 0;

/** One drawn frame. */
export function flyTeammates(now: number): void {
  const passed = now - drawnAt;
  drawnAt = now;
  const areSeen = ops.isInCompany();
  for (const [id, mate] of teammates) {
    mate.holder.visible = areSeen;
    if (!areSeen) continue;
    mate.fly(now);
    helpMate(id, mate.pilot.downed === true, mate.holder.position, passed);
  }
}

// Further out than what ends the writing of lights for a picture.
on("draw", (now) => {
  for (const mate of teammates.values()) if (mate.holder.visible) mate.light(now);
});

/** Shows what a teammate has done. */
export function showAct(id: string, [, act, x, y, z]: ActTold): void {
  const mate = teammates.get(id);
  if (!mate || !ops.isInCompany()) return;
  const { color, pilot } = mate;
  if (act === "s") {
    const start = mate.seen();
    const end = start.clone().set(x, y, z);
    const way = start.clone();
    fx(
      SHOT_MS,
      (t) => face("glow", way.lerpVectors(start, end, t), 0.25, color),
      () => emitGlowFlash(end, color, 0.3, 8),
    );
  } else if (act === "a") {
    const place = mate.seen();
    emitEnergyRing({ x: place.x, y: 0.2, z: place.z }, color, 0.9, 0.06);
    emitGlowFlash(place, color, 1.2, 18);
    const ability = services.VirizaAbilitiesV2?.get(pilot.hero ?? "").name ?? "ability";
    showNews(pilot.name || "Teammate", ability, cssColour(color));
  } else if (act === "d") {
    mate.dodge = { at: clock.now(), side: (pilot.roll ?? 0) >= 0 ? 1 : -1 };
  }
}
