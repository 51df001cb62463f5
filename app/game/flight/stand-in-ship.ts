/** A plain hull for the pilot, for as long as no other is built. */
import { ConeGeometry, Mesh, MeshStandardMaterial } from "three";
import { after } from "../core/operations";
import { stage } from "../core/stage";

const hull = new ConeGeometry(0.5, 1.6, 4).rotateX(-Math.PI / 2).scale(1.3, 0.5, 1);
const paint = new MeshStandardMaterial({ color: 0xdff1ff, emissive: 0x1d6f8f, flatShading: true });

after("createPlayer", "ship-flight", () => {
  if (stage.playerBody.children.length > 0 || stage.playerBody instanceof Mesh) return;
  const ship = new Mesh(hull, paint);
  ship.position.y = 0.6;
  stage.playerBody.add(ship);
});
