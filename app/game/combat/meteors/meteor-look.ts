/** The meteor model: a burning rock with one of four skins, or a plain rock if the HD files aren't loaded. */
import { Group, IcosahedronGeometry, Mesh, MeshStandardMaterial } from "three";
import { exposeToConsole } from "../../core/console-names";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { stage } from "../../core/state/stage";
import { random, randomBetween, randomOf } from "../../core/values/random";
import { getVirizaSurfaceBumpTexture } from "../../engine/scene/meteor-bumps";
import { keepAlive } from "../../engine/scene/shared-resources";
import { type BurningColours, burningColours } from "./burning-colours";
import { areHdRocksReady, type RockPaint, rockMaterial } from "./rock-batch";
import { ROCK_SKINS, type RockSkin } from "./rock-skins.data";

declare module "../../core/state/records" {
  interface VirizaVisual {
    /** The rock's radius before the scale of the meteor's mesh. */
    size: number;
    /** The colours of its fire, smoke and sparks. */
    colours: BurningColours;
    /** Null for a plain rock. */
    skin: RockSkin | null;
    /** A random offset, so that the fires don't flicker in sync. */
    phase: number;
    /** Below 1 while it is in front of a ship. */
    opacity: number;
  }
}

const plainShape = keepAlive(new IcosahedronGeometry(1, 1));
let plainStone: MeshStandardMaterial | undefined;

let lastSkin = Math.floor(Math.random() * 4);

/** Picks the next meteor's skin, never the same one twice in a row. */
function nextSkin(): RockSkin {
  lastSkin = (lastSkin + (random() < 0.5 ? 1 : 2)) % ROCK_SKINS.length;
  return ROCK_SKINS[lastSkin] as RockSkin;
}

/** Creates a meteor's model, and the `virizaVisual` in its user data. */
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
    opacity: 1,
    due: [0, 0, 0],
  };
  group.userData.virizaVisual = visual;
  // Meteors are hit all the time, so the rock should stay visible through the flash.
  group.userData.hitGlow = 0.45;
  applySkin(group);
  return group;
}

/** Gives a meteor a random HD skin, or the plain look if the HD files aren't loaded. */
export function applySkin({ userData }: Group): void {
  const visual = userData.virizaVisual as VirizaVisual;
  if (areHdRocksReady()) {
    visual.skin = nextSkin();
    visual.rock.material = rockMaterial(visual.skin);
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

/** Sets the colour of a special meteor's fire, and optionally paints its rock. */
export function paintMeteor({ mesh }: VirizaRecord, color: number, paint?: RockPaint): void {
  const visual = mesh.userData.virizaVisual as VirizaVisual;
  const skin = visual.skin ?? (ROCK_SKINS[0] as RockSkin);
  visual.colours = burningColours(skin, color);
  visual.trailColor = color;
  if (visual.skin && paint) visual.rock.material = rockMaterial(skin, paint);
}

/** The visible radius of the rock. */
export function visibleRadius({ mesh }: VirizaRecord): number {
  return (mesh.userData.virizaVisual as VirizaVisual).size * mesh.scale.x;
}

exposeToConsole({ createObstacleMesh });
