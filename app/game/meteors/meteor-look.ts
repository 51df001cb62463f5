/** How a falling meteor looks. */
import { Group, IcosahedronGeometry, Mesh, MeshBasicMaterial } from "three";
import { define } from "../core/operations";
import type { VirizaRecord } from "../core/records";

declare module "../core/operations" {
  interface Operations {
    /** The look of a meteor, with its `virizaVisual`. */
    createObstacleMesh(type: "viriza", color: number): Group;
    /** One step of a meteor's looks. */
    updateVirizaVisuals(item: VirizaRecord, now?: number): void;
  }
}

define("createObstacleMesh", (_type, color) => {
  return new Group().add(new Mesh(new IcosahedronGeometry(0.55, 2), new MeshBasicMaterial({ color })));
});

define("updateVirizaVisuals", (item) => {
  item.mesh.rotation.x += 0.035;
  item.mesh.rotation.y += 0.045;
});
