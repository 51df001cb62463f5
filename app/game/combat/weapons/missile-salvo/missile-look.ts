/** How the salvo's missiles are seen: all bodies in one draw, flames and trails among the lights that are drawn anyway. */
import { BoxGeometry, ConeGeometry, CylinderGeometry, MeshStandardMaterial, Object3D, Vector3 } from "three";
import { stepFraction } from "../../../core/loop/frame-loop";
import { isPlaying } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { lightOf } from "../../../core/scene/light-colour";
import { BodyBatch } from "../../../engine/effects/body-batch";
import { face } from "../../../engine/effects/lights";
import { paintedShape } from "../../../engine/effects/painted-shape";
import { RIBBON_POINTS, writeRibbon } from "../../../engine/effects/ribbons";
import { missiles } from "./missiles";

/** They are drawn larger than they are, to be seen from afar. */
const SIZE = 2;
const WHITE = 0xe8edf5;
const RED = 0xff5a2a;

/** It lies along +z, the way that missiles fly. */
const shape = paintedShape(
  [new CylinderGeometry(0.07, 0.08, 0.55, 10).rotateX(Math.PI / 2), WHITE],
  [new ConeGeometry(0.07, 0.2, 10).rotateX(Math.PI / 2).translate(0, 0, 0.37), RED],
  [new BoxGeometry(0.26, 0.02, 0.1).translate(0, 0, -0.22), WHITE],
  [new BoxGeometry(0.02, 0.26, 0.1).translate(0, 0, -0.22), WHITE],
);
const paint = new MeshStandardMaterial({ vertexColors: true, metalness: 0.4, roughness: 0.35, emissive: 0x30343c });

/** Eight is a full salvo; a few of the last one may still fly. */
const bodies = new BodyBatch("salvoMissiles", shape, paint, 16);
const body = new Object3D();
body.scale.setScalar(SIZE);
const tail = new Vector3();
const places = Array.from({ length: RIBBON_POINTS }, () => tail);
const TRAIL = [0xffd9a0, 0xff9b42, 0xff7a1a].map(lightOf);

// Outside the layers that show bodies, lights and ribbons.
on("draw", () => {
  // The way that is left of the present step; behind a menu none is.
  const behind = isPlaying() ? 1 - stepFraction() : 0;
  for (const { position, velocity, delay, way } of missiles) {
    if (delay > 0) continue;
    body.position.copy(position).addScaledVector(velocity, -behind);
    body.lookAt(tail.copy(body.position).add(velocity));
    body.updateMatrix();
    bodies.write(body.matrix);
    tail
      .copy(velocity)
      .setLength(-0.38 * SIZE)
      .add(body.position);
    face("flare", tail, 0.75, 0xffa040, 1);
    // The newest places are still beside the body.
    for (let i = 1; i < RIBBON_POINTS; i++) places[i] = way[i + 1] as Vector3;
    writeRibbon(places, 0.13, 0.9, TRAIL);
  }
});
