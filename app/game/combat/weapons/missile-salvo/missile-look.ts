/**
 * Draws the salvo's missiles. All bodies are one draw call; flames and trails are added to batches that are drawn
 * anyway.
 */
import { BoxGeometry, ConeGeometry, CylinderGeometry, MeshStandardMaterial, Object3D, Vector3 } from "three";
import { stepFraction } from "../../../core/loop/frame-loop";
import { isPlaying } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { linearColor } from "../../../core/scene/linear-colour";
import { drawBillboard } from "../../../engine/effects/light-shapes";
import { MeshBatch } from "../../../engine/effects/mesh-batch";
import { RIBBON_POINTS, writeRibbon } from "../../../engine/effects/ribbons";
import { mergeWithVertexColors } from "../../../engine/effects/vertex-colors";
import { missiles } from "./missiles";

/** Missiles are drawn larger than life, to be visible from far away. */
const SIZE = 2;
const WHITE = 0xe8edf5;
const RED = 0xff5a2a;

/** Points along +z, the direction in which missiles fly. */
const shape = mergeWithVertexColors(
  [new CylinderGeometry(0.07, 0.08, 0.55, 10).rotateX(Math.PI / 2), WHITE],
  [new ConeGeometry(0.07, 0.2, 10).rotateX(Math.PI / 2).translate(0, 0, 0.37), RED],
  [new BoxGeometry(0.26, 0.02, 0.1).translate(0, 0, -0.22), WHITE],
  [new BoxGeometry(0.02, 0.26, 0.1).translate(0, 0, -0.22), WHITE],
);
const paint = new MeshStandardMaterial({ vertexColors: true, metalness: 0.4, roughness: 0.35, emissive: 0x30343c });

/** A full salvo has eight, and some of the last one may still be flying. */
const bodies = new MeshBatch("salvoMissiles", shape, paint, 16);
const body = new Object3D();
body.scale.setScalar(SIZE);
const tail = new Vector3();
const ribbonPoints = Array.from({ length: RIBBON_POINTS }, () => tail);
const TRAIL = [0xffd9a0, 0xff9b42, 0xff7a1a].map(linearColor);

on("draw", () => {
  // Interpolates between steps: missiles are drawn this share of a step behind their real position. None in menus.
  const behind = isPlaying() ? 1 - stepFraction() : 0;
  for (const { position, velocity, delay, trail } of missiles) {
    if (delay > 0) continue;
    body.position.copy(position).addScaledVector(velocity, -behind);
    body.lookAt(tail.copy(body.position).add(velocity));
    body.updateMatrix();
    bodies.write(body.matrix);
    tail
      .copy(velocity)
      .setLength(-0.38 * SIZE)
      .add(body.position);
    drawBillboard("flare", tail, 0.75, 0xffa040, 1);
    // Skip the newest positions, which are inside the missile's body.
    for (let i = 1; i < RIBBON_POINTS; i++) ribbonPoints[i] = trail[i + 1] as Vector3;
    writeRibbon(ribbonPoints, 0.13, 0.9, TRAIL);
  }
});
