/**
 * The other ships of the room, where its state reports them. Flying together draws them better: as long as it is there,
 * this leaves them to it.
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
import { services } from "../../core/services";
import { stage } from "../../core/state/stage";
import { HEROES } from "../../core/tables";
import { disposeObject3D } from "../../engine/scene/disposal";
import { hear, type RoomPilot } from "./online-client";
import { roomState } from "./room-state";

const HEIGHT = 0.08;
/** Each report moves a ship by that share of the way. */
const STEP = 0.45;
const SIZE = 1.35;
const QUARTER = Math.PI / 2;

const ships = new Map<string, Object3D>();

hear("room-state", () => {
  const own = services.virizaOnlineCoopV48?.getPlayerId();
  const mates = services.virizaCoopV2 ? [] : roomState.players.filter(({ id }) => id !== own);
  for (const mate of mates) follow(mate);
  for (const [id, ship] of ships) {
    if (mates.some((mate) => mate.id === id)) continue;
    ships.delete(id);
    ship.removeFromParent();
    if (!ship.userData.hdRemoteShip) disposeObject3D(ship);
  }
});

function follow({ id, hero = "", position = {} }: RoomPilot): void {
  let ship = ships.get(id);
  if (!ship) {
    ship = services.virizaHdShips?.createRemote(hero) ?? plainShip(hero);
    ships.set(id, ship);
    stage.scene.add(ship);
  }
  const { x = 0, y, z = 0 } = position;
  const way = { x: x - ship.position.x, y: (y || HEIGHT) - ship.position.y, z: z - ship.position.z };
  ship.position.x += STEP * way.x;
  ship.position.y += STEP * way.y;
  ship.position.z += STEP * way.z;
}

/** Body, wings, canopy, engines and a ring: enough to be told from the others while no model is there. */
function plainShip(hero: string): Group {
  const row = HEROES.find(({ id }) => id === hero);
  const { color = 0xffd166, accent = 0xfff2a8, animationStyle: style = "", radius = 0.45 } = row ?? {};
  const s = Math.min(1.32, Math.max(0.88, radius / 0.45));
  const isHeavy = style === "heavy" || style === "industrial";
  const span = isHeavy ? 0.62 : style === "stealth" ? 0.48 : 0.56;
  const ship = new Group();
  const add = (shape: BufferGeometry, material: Material, place: Vector3Tuple = [0, 0, 0], tilt = 0) => {
    const part = new Mesh(shape, material);
    part.position.set(...place);
    part.rotation.z = tilt;
    ship.add(part);
  };
  const lit = (paint: number, emissiveIntensity: number, metalness: number, roughness: number) =>
    new MeshStandardMaterial({ color: paint, emissive: accent, emissiveIntensity, metalness, roughness });
  const light = (opacity: number) => new MeshBasicMaterial({ color: accent, transparent: true, opacity });

  const sides = isHeavy ? 8 : style === "stealth" ? 5 : 6;
  add(new ConeGeometry(0.3 * s, 0.92 * s, sides).rotateX(QUARTER), lit(color, 0.3, 0.68, 0.24));
  add(new SphereGeometry(0.105 * s, 16, 8).scale(1, 0.42, 1.3), light(0.9), [0, 0.16 * s, 0.25 * s]);
  add(new TorusGeometry(0.43 * s, 0.014, 8, 32).rotateX(QUARTER), light(0.46));
  for (const side of [-1, 1]) {
    const wing = new BoxGeometry(span * s, 0.045, 0.2 * s);
    add(wing, lit(accent, 0.34, 0.52, 0.26), [side * 0.31 * s, -0.03, -0.08], side * (style === "dart" ? -0.28 : -0.1));
    const flame = Object.assign(light(0.62), { blending: AdditiveBlending });
    add(new ConeGeometry(0.065 * s, 0.28 * s, 12).rotateX(-QUARTER), flame, [side * 0.16 * s, 0, -0.54 * s]);
  }
  ship.scale.setScalar(SIZE);
  return ship;
}
