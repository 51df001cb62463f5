/** A lit plain disc in space: what stands here until the carrier is built. */
import {
  AmbientLight,
  CylinderGeometry,
  DirectionalLight,
  Mesh,
  MeshBasicMaterial,
  MeshStandardMaterial,
  RingGeometry,
} from "three";
import { ARENA_RADIUS } from "../core/constants";
import { define } from "../core/operations";
import { stage } from "../core/stage";

define("addLights", () => {
  const sun = new DirectionalLight(0xffffff, 2.4);
  // A directional light shines from here towards the origin, its default target; the distance
  // doesn't weaken it.
  sun.position.set(6, 12, 4);
  stage.scene.add(new AmbientLight(0x8fb4ff, 1.2), sun);
});

define("addWorld", () => {
  const deck = new Mesh(
    new CylinderGeometry(ARENA_RADIUS, ARENA_RADIUS, 0.4, 72),
    new MeshStandardMaterial({ color: 0x1a2740 }),
  );
  // The cylinder is 0.4 high and centred on its origin, so this puts its top face at y = 0.
  deck.position.y = -0.2;
  const ring = new Mesh(
    new RingGeometry(ARENA_RADIUS - 0.08, ARENA_RADIUS, 96),
    new MeshBasicMaterial({ color: 0x49f5ff }),
  );
  // A ring is built upright, facing +z; this quarter turn lays it flat, facing up.
  ring.rotation.x = -Math.PI / 2;
  ring.position.y = 0.02;
  stage.ground = deck;
  stage.scene.add(deck, ring);
});
