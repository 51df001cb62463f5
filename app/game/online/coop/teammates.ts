/** The teammates' ships over the deck: where they fly, how they are, and what they do. */
import { ConeGeometry, Group, Mesh, MeshStandardMaterial, type Object3D, type Vector3 } from "three";
import { clock } from "../../core/clock";
import { SHIP_SEEN_HEIGHT } from "../../core/constants";
import { cssColour } from "../../core/css-colour";
import { before, ops } from "../../core/operations";
import { run } from "../../core/run";
import { isPlaying } from "../../core/run-clock";
import { services } from "../../core/services";
import { speak } from "../../core/spoken";
import { stage } from "../../core/stage";
import { HEROES } from "../../core/tables";
import { draw, face, lay } from "../../effects/lights";
import { fx } from "../../effects/timed-effects";
import { paint } from "../../ships/materials";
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
/** Pieces of a whole circle, and its radius. */
const ARC = { pieces: 48, radius: 1.32, width: 0.05 };

export function colorOf(hero = ""): number {
  const row = HEROES.find(({ id }) => id === hero);
  return row?.accent || row?.color || UNKNOWN;
}

/** Flies in place of a hull whose model is not there. */
function plainShip(color: number): Mesh {
  const cone = new ConeGeometry(0.4, 1.4, 12).rotateX(Math.PI / 2);
  return new Mesh(cone, new MeshStandardMaterial({ color: paint(color), metalness: 0.5, roughness: 0.4 }));
}

class Teammate {
  /** On the deck, at the ship's place; the ship itself hovers over it. */
  readonly holder = new Group();
  readonly ship: Object3D;
  readonly plate = new NamePlate();
  readonly track = new FlightTrack();
  readonly color: number;
  dodge = { at: Number.NEGATIVE_INFINITY, side: 1 };

  constructor(public pilot: SquadPilot) {
    const hero = pilot.hero ?? "";
    this.color = colorOf(hero);
    this.ship = services.virizaHdShips?.createRemote(hero) ?? plainShip(this.color);
    this.holder.name = "coopTeammate";
    this.holder.add(this.ship, this.plate.sprite);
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
    if (!this.pilot.downed) {
      lay("ring", at(x, 0.05, z), 0.86 / 0.9, this.color, 0.5);
      return;
    }
    const beat = 1 + 0.08 * Math.sin(0.004 * now);
    lay("ring", at(x, 0.06, z), (1.15 * beat) / 0.9, RED, 0.55 + 0.35 * Math.sin(0.008 * now));
    const share = (reviving.get(this.pilot.id) ?? 0) / REVIVE_TIME;
    for (let piece = 0; piece < share * ARC.pieces; piece++) {
      draw("beam", onArc(piece, from, x, z), onArc(piece + 1, to, x, z), ARC.width, GREEN, 0.95);
    }
  }

  /** A place over the deck where the ship is seen. */
  seen(): Vector3 {
    return this.ship.getWorldPosition(this.ship.position.clone());
  }

  leave(): void {
    this.plate.dispose();
    ops.removeAndRetire({ mesh: this.holder });
  }
}

const spot = { x: 0, y: 0, z: 0 };
const from = { x: 0, y: 0, z: 0 };
const to = { x: 0, y: 0, z: 0 };

const at = (x: number, y: number, z: number) => Object.assign(spot, { x, y, z });

function onArc(piece: number, place: typeof spot, x: number, z: number): typeof spot {
  const angle = Math.PI / 2 + (2 * Math.PI * piece) / ARC.pieces;
  place.x = x + ARC.radius * Math.cos(angle);
  place.y = 0.07;
  place.z = z - ARC.radius * Math.sin(angle);
  return place;
}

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
before("drawScene", "coop", (now) => {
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
      () => ops.emitGlowFlash(end, color, 0.3, 8),
    );
  } else if (act === "a") {
    const place = mate.seen();
    ops.emitEnergyRing({ x: place.x, y: 0.2, z: place.z }, color, 0.9, 0.06);
    ops.emitGlowFlash(place, color, 1.2, 18);
    const ability = services.VirizaAbilitiesV2?.get(pilot.hero ?? "").name ?? "ability";
    showNews(pilot.name || "Teammate", ability, cssColour(color));
  } else if (act === "d") {
    mate.dodge = { at: clock.now(), side: (pilot.roll ?? 0) >= 0 ? 1 : -1 };
  }
}
