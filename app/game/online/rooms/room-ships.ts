/**
 * Plain ships for the other pilots of the room. They are a fallback for those of the `coop` folder: as long as that is
 * there, nothing is drawn here.
 */
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferGeometry,
  ConeGeometry,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  type Object3D,
  SphereGeometry,
  TorusGeometry,
  type Vector3Tuple,
} from "three";
import type { RoomPilot } from "../../core/online-messages";
import { services } from "../../core/services";
import { stage } from "../../core/state/stage";
import { HEROES } from "../../core/tables";
import { disposeObject3D } from "../../engine/scene/disposal";
import { receive } from "./receive";

/**
 * Used when the room reports no height, or a height of 0.
 */
const HEIGHT = 0.08;
/** With each state of the room, a ship moves this share of the way to its new position. */
const STEP = 0.45;
/**
 * The page test finds the plain ships in the scene by this scale, so both have to change together.
 */
const SIZE = 1.35;
const QUARTER_TURN = Math.PI / 2;

/**
 * Drawn ships by pilot id. Leaving the room dispatches `NO_ROOM`, whose empty list of pilots
 * clears them through the handler below.
 */
const ships = new Map<string, Object3D>();

receive("room-state", ({ players }) => {
  const own = services.virizaOnlineCoopV48?.getPlayerId();
  // If `virizaCoopV2` is there, the list is empty, which also removes ships drawn before it came.
  const teammates = services.virizaCoopV2 ? [] : players.filter(({ id }) => id !== own);
  for (const teammate of teammates) moveShip(teammate);
  for (const [id, ship] of ships) {
    if (teammates.some((teammate) => teammate.id === id)) continue;
    ships.delete(id);
    ship.removeFromParent();
    // A plain ship has geometries and materials of its own, which have to be freed with it. Ships
    // marked `hdRemoteShip` are only taken out of the scene.
    if (!ship.userData.hdRemoteShip) disposeObject3D(ship);
  }
});

/**
 * A plain ship starts at the scene's origin and glides to its pilot: 45 % of the way with the
 * first state, about 70 % after the second and 83 % after the third.
 */
function moveShip({ id, hero, position }: RoomPilot): void {
  let ship = ships.get(id);
  if (!ship) {
    ship = services.virizaHdShips?.createRemote(hero) ?? plainShip(hero);
    ships.set(id, ship);
    stage.scene.add(ship);
  }
  const { x, y, z } = position;
  ship.position.x += STEP * (x - ship.position.x);
  ship.position.y += STEP * ((y || HEIGHT) - ship.position.y);
  ship.position.z += STEP * (z - ship.position.z);
}

/** Stands in for a hull whose model isn't loaded. Its shape and colours still show which ship it is. */
function plainShip(hero: string): Group {
  const row = HEROES.find(({ id }) => id === hero);
  const { color = 0xffd166, accent = 0xfff2a8, animationStyle: style = "", radius = 0.45 } = row ?? {};
  // A radius of 0.45 gives 1. The limits keep extreme hulls recognisable in size: 0.3 would give
  // 0.67 and becomes 0.88, 0.6 would give 1.33 and becomes 1.32.
  const s = Math.min(1.32, Math.max(0.88, radius / 0.45));
  const isHeavy = style === "heavy" || style === "industrial";
  const span = isHeavy ? 0.62 : style === "stealth" ? 0.48 : 0.56;
  const ship = new Group();
  const add = (shape: BufferGeometry, material: Material, position: Vector3Tuple = [0, 0, 0], tilt = 0) => {
    const part = new Mesh(shape, material);
    part.position.set(...position);
    part.rotation.z = tilt;
    ship.add(part);
  };
  const lit = (color: number, emissiveIntensity: number, metalness: number, roughness: number) =>
    new MeshStandardMaterial({ color, emissive: accent, emissiveIntensity, metalness, roughness });
  const light = (opacity: number) => new MeshBasicMaterial({ color: accent, transparent: true, opacity });

  const sides = isHeavy ? 8 : style === "stealth" ? 5 : 6;
  // A cone points up the y axis, and the quarter turn points this nose along +z. The flames below
  // are turned the other way and sit at the tail, at negative z.
  add(new ConeGeometry(0.3 * s, 0.92 * s, sides).rotateX(QUARTER_TURN), lit(color, 0.3, 0.68, 0.24));
  add(new SphereGeometry(0.105 * s, 16, 8).scale(1, 0.42, 1.3), light(0.9), [0, 0.16 * s, 0.25 * s]);
  add(new TorusGeometry(0.43 * s, 0.014, 8, 32).rotateX(QUARTER_TURN), light(0.46));
  for (const side of [-1, 1]) {
    const wing = new BoxGeometry(span * s, 0.045, 0.2 * s);
    // The tilt changes its sign with the side, so both wings droop outwards alike.
    add(wing, lit(accent, 0.34, 0.52, 0.26), [side * 0.31 * s, -0.03, -0.08], side * (style === "dart" ? -0.28 : -0.1));
    const flame = Object.assign(light(0.62), { blending: AdditiveBlending });
    add(new ConeGeometry(0.065 * s, 0.28 * s, 12).rotateX(-QUARTER_TURN), flame, [side * 0.16 * s, 0, -0.54 * s]);
  }
  ship.scale.setScalar(SIZE);
  return ship;
}
