/** How a falling meteor looks: a burning rock in one of four skins, or a plain one while their files are not there. */
import { Group, IcosahedronGeometry, Mesh, MeshStandardMaterial } from "three";
import { exposeToConsole } from "../../core/console-names";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { stage } from "../../core/state/stage";
import { random, randomBetween, randomOf } from "../../core/values/random";
import { getVirizaSurfaceBumpTexture } from "../../engine/scene/meteor-bumps";
import { keepAlive } from "../../engine/scene/shared-marks";
import { type BurningColours, burningColours } from "./burning-colours";
import { hasRockBatch, type RockPaint, rockWear } from "./rock-batch";
import { ROCK_SKINS, type RockSkin } from "./rock-skins.data";

declare module "../../core/state/records" {
  interface VirizaVisual {
    /** The rock's largest radius before its mesh's own scale. */
    size: number;
    /** What it burns in. */
    colours: BurningColours;
    /** Null for a plain rock. */
    skin: RockSkin | null;
    /** Sets this meteor's flicker off from the others'. */
    phase: number;
  }
}

const plainShape = keepAlive(new IcosahedronGeometry(1, 1));
let plainStone: MeshStandardMaterial | undefined;

let lastSkin = Math.floor(Math.random() * 4);

/** Two rocks in a row never wear the same. */
function nextSkin(): RockSkin {
  lastSkin = (lastSkin + (random() < 0.5 ? 1 : 2)) % ROCK_SKINS.length;
  return ROCK_SKINS[lastSkin] as RockSkin;
}

/** The look of a meteor, with its `virizaVisual`. */
export function createObstacleMesh(): Group {
  const group = new Group();
  const rock = new Mesh(plainShape);
  rock.rotation.set(random() * Math.PI, random() * Math.PI, random() * Math.PI);
  group.add(rock);
  const size = 0.62 * randomBetween(0.88, 1.12);
  rock.scale.setScalar(size);
  const colours = burningColours(ROCK_SKINS[0] as RockSkin);
  const visual: VirizaVisual = {
    rock,
    size,
    colours,
    trailColor: colours.glow,
    skin: null,
    phase: random() * 10,
    due: [0, 0, 0],
  };
  group.userData.virizaVisual = visual;
  // A rock is hit all the time: its surface must show through.
  group.userData.hitGlow = 0.45;
  dressMeteor(group);
  return group;
}

/** Gives a meteor its skin once there are skins; until then it is plain stone. */
export function dressMeteor({ userData }: Group): void {
  const visual = userData.virizaVisual as VirizaVisual;
  if (hasRockBatch()) {
    visual.skin = nextSkin();
    visual.rock.material = rockWear(visual.skin);
    visual.colours = burningColours(visual.skin);
    visual.trailColor = visual.colours.glow;
  } else {
    plainStone ??= keepAlive(
      new MeshStandardMaterial({ color: 0x4a3b30, roughness: 0.9, bumpMap: getVirizaSurfaceBumpTexture() }),
    );
    if (stage.rockGeometries.length > 0) visual.rock.geometry = randomOf(stage.rockGeometries);
    visual.rock.material = plainStone;
    visual.rock.castShadow = true;
  }
}

/** A class or kind burns in its colour; a kind also paints the rock. */
export function paintMeteor({ mesh }: VirizaRecord, color: number, paint?: RockPaint): void {
  const visual = mesh.userData.virizaVisual as VirizaVisual;
  const skin = visual.skin ?? (ROCK_SKINS[0] as RockSkin);
  visual.colours = burningColours(skin, color);
  visual.trailColor = color;
  if (visual.skin && paint) visual.rock.material = rockWear(skin, paint);
}

/** The rock's radius as it is seen. */
export function seenRadius({ mesh }: VirizaRecord): number {
  return (mesh.userData.virizaVisual as VirizaVisual).size * mesh.scale.x;
}

exposeToConsole({ createObstacleMesh });
