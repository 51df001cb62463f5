/**
 * The carrier in the scene: a saucer under one smooth flight deck. It stands
 * there from the first frame, burns, turns, and wears the sector's colour. Its
 * parts are measured in model units and drawn larger round an unchanged play area.
 */
import { Group, InstancedMesh, type Mesh, type Texture } from "three";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { lightOf } from "../../core/scene/light-colour";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LEVELS, type SectorRow } from "../../core/tables";
import { addPlainDeck } from "../../engine/scene/plain-deck";
import { keepTreeAlive, materialsOf } from "../../engine/scene/shared-marks";
import { skyPalette } from "../../engine/scene/sky-palettes.data";
import { buildDeck, type Deck } from "./deck";
import { buildRim } from "./rim";
import { type CarrierKit, openKit } from "./surfaces";
import { buildUnderside, type Underside } from "./underside";

declare module "../../core/services" {
  interface Services {
    virizaCarrierV2: {
      /** Builds the carrier anew with the next frame, in the quality and colour of that moment. */
      rebuild(): void;
      /** The model as last built. */
      readonly group: Group | null;
      /** Whether it stands in the scene. */
      ready(): boolean;
    };
  }
}

const CARRIER_SCALE = 1.3;
/** From this height on a camera that sees the whole carrier sees nothing below its rim. */
const HIDES_UNDERSIDE = 9;

interface Carrier {
  kit: CarrierKit;
  group: Group;
  deck: Deck;
  halo: Group;
  runningLights: Texture;
  /** Built when a camera first looks there, which in play none does. */
  underside: Underside | null;
}

let carrier: Carrier | undefined;
let due = true;

publish("virizaCarrierV2", {
  rebuild() {
    due = true;
  },
  get group() {
    return carrier?.group ?? null;
  },
  ready: () => !due && Boolean(carrier?.group.parent),
});

export function addCarrier(): void {
  try {
    build();
  } catch (error) {
    console.warn("The carrier model could not be built; a plain deck stands in:", error);
    addPlainDeck();
  }
}
on("sectorShown", wearSectorColor);

/** Low quality has materials of its own; between the others only detail differs, and that can wait for a new page. */
on("qualityChanged", () => {
  if (carrier && carrier.kit.low !== (ops.getGraphicsQuality() === "low")) due = true;
});

function build(): void {
  due = false;
  const kit = openKit();
  const { parts, halo, runningLights } = buildRim(kit);
  const group = new Group();
  group.name = "virizaCarrierV2";
  group.scale.setScalar(CARRIER_SCALE);
  const deck = buildDeck(kit);
  group.add(...deck.parts, ...parts);
  // Whoever clears the scene leaves the carrier alone.
  keepTreeAlive(group);
  if (carrier) free(carrier.group);
  carrier = { kit, group, deck, halo, runningLights, underside: null };
  wearSectorColor();
  stage.scene.add(group);
}

/** Gives back what one build has made for itself; painted pictures stay for the next. */
function free(group: Group): void {
  group.removeFromParent();
  group.traverse((node) => {
    if (!("isSprite" in node)) (node as Partial<Mesh>).geometry?.dispose();
    if (node instanceof InstancedMesh) node.dispose();
    for (const material of materialsOf(node)) material.dispose();
  });
}

function wearSectorColor(): void {
  const { ring } = (LEVELS[run.levelIndex] ?? LEVELS[0]) as SectorRow;
  for (const material of carrier?.kit.sectorMaterials ?? []) material.color.copy(lightOf(ring));
  carrier?.deck.wear(skyPalette(run.levelIndex));
}

/** Whatever lands on the deck may land anywhere on it, also beyond the play area. */
wrap("randomPointInCircle", "carrier-model", (next) => (radius) => next(radius * CARRIER_SCALE));

on("frame", (now, frameScale) => {
  if (due && carrier) build();
  if (!carrier) return;
  const dt = Math.min(0.05, frameScale / 60);
  const { halo, runningLights } = carrier;
  halo.rotation.y -= 0.05 * dt;
  runningLights.offset.x -= 0.06 * dt;
  showUnderside(carrier, stage.camera.position.y < HIDES_UNDERSIDE, now);
});

function showUnderside(of: Carrier, isSeen: boolean, now: number): void {
  if (isSeen && !of.underside) {
    of.underside = buildUnderside(of.kit);
    of.group.add(keepTreeAlive(of.underside.group));
    wearSectorColor();
  }
  if (!of.underside) return;
  of.underside.group.visible = isSeen;
  if (isSeen) of.underside.burn(now / 1000);
}
