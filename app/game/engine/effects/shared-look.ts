/**
 * Looks that many objects have in common, such as those of shots. Their parts never move against each other, so the
 * scene has one node for each object instead of one for each part. `shot-batch.ts` draws the parts.
 */
import { Group, type Object3D } from "three";
import type { Part } from "./part-batch";

const looks = new Map<string, readonly Part[]>();

/** Gives an object the look with this name. `build` adds its parts, which must be simple enough for a batch. */
export function addSharedLook<T extends Object3D>(object: T, name: string, build: (look: Group) => void): T {
  let parts = looks.get(name);
  if (!parts) {
    const look = new Group();
    build(look);
    look.updateMatrixWorld();
    parts = look.children as Part[];
    looks.set(name, parts);
  }
  object.userData.sharedLook = parts;
  return object;
}

/** The parts of an object's shared look, if it has one. */
export const sharedLookOf = ({ userData }: Object3D) => userData.sharedLook as readonly Part[] | undefined;
