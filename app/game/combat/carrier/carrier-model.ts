/**
 * The carrier's model: a saucer with a smooth flight deck, coloured by the sector. Its parts are in model units; the
 * whole model is scaled up, while the play area keeps its size.
 */
import { Group, InstancedMesh, type Mesh, type Texture } from "three";
import { SIMULATION_STEP_MS } from "../../core/loop/frame-loop";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { linearColor } from "../../core/scene/linear-colour";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LEVELS, type SectorRow } from "../../core/tables";
import { addPlainDeck } from "../../engine/scene/plain-deck";
import { hasSimpleShaders } from "../../engine/scene/quality";
import { keepTreeAlive, materialsOf } from "../../engine/scene/shared-resources";
import { skyPalette } from "../../engine/scene/sky-palettes.data";
import { buildDeck, type Deck } from "./deck";
import { type CarrierKit, createCarrierKit } from "./materials";
import { buildRim } from "./rim";
import { buildUnderside, type Underside } from "./underside";

declare module "../../core/services" {
  interface Services {
    virizaCarrierV2: {
      /** Rebuilds the carrier in the next frame, with the current quality and sector. */
      rebuild(): void;
      /** The current model. */
      readonly group: Group | null;
      /** Whether the model is in the scene and up to date. */
      ready(): boolean;
    };
  }
}

const CARRIER_SCALE = 1.3;
/** Camera height above which the underside can't be seen. */
const UNDERSIDE_HIDDEN_FROM = 9;

interface Carrier {
  kit: CarrierKit;
  group: Group;
  deck: Deck;
  halo: Group;
  runningLights: Texture;
  /** Built when the camera first gets that low, which doesn't happen in normal play. */
  underside: Underside | null;
}

let carrier: Carrier | undefined;
let needsRebuild = true;

publish("virizaCarrierV2", {
  rebuild() {
    needsRebuild = true;
  },
  get group() {
    return carrier?.group ?? null;
  },
  ready: () => !needsRebuild && Boolean(carrier?.group.parent),
});

export function addCarrier(): void {
  try {
    build();
  } catch (error) {
    console.warn("The carrier model could not be built, using a plain deck instead:", error);
    addPlainDeck();
  }
}
on("sectorShown", applySectorColor);

/** Only low quality has different materials. The other levels just differ in detail, which isn't worth a rebuild. */
on("qualityChanged", () => {
  if (carrier && carrier.kit.low !== hasSimpleShaders()) needsRebuild = true;
});

function build(): void {
  needsRebuild = false;
  const kit = createCarrierKit();
  const { parts, halo, runningLights } = buildRim(kit);
  const group = new Group();
  group.name = "virizaCarrierV2";
  group.scale.setScalar(CARRIER_SCALE);
  const deck = buildDeck(kit);
  group.add(...deck.parts, ...parts);
  // Otherwise clearing the scene would dispose of it.
  keepTreeAlive(group);
  if (carrier) disposeModel(carrier);
  carrier = { kit, group, deck, halo, runningLights, underside: null };
  applySectorColor();
  stage.scene.add(group);
}

/** Disposes of a build's geometries and materials. The painted textures are kept for the next build. */
function disposeModel({ group, deck }: Carrier): void {
  deck.light.dispose();
  group.removeFromParent();
  group.traverse((node) => {
    if (!("isSprite" in node)) (node as Partial<Mesh>).geometry?.dispose();
    if (node instanceof InstancedMesh) node.dispose();
    for (const material of materialsOf(node)) material.dispose();
  });
}

function applySectorColor(): void {
  const { ring } = (LEVELS[run.levelIndex] ?? LEVELS[0]) as SectorRow;
  for (const material of carrier?.kit.sectorMaterials ?? []) material.color.copy(linearColor(ring));
  carrier?.deck.applySky(skyPalette(run.levelIndex));
}

/** Random landing points cover the whole visible deck, not only the play area. */
wrap("randomPointInCircle", "carrier-model", (next) => (radius) => next(radius * CARRIER_SCALE));

on("frame", (now, frameScale) => {
  if (needsRebuild && carrier) build();
  if (!carrier) return;
  const dt = Math.min(0.05, frameScale / 60);
  const { halo, runningLights } = carrier;
  halo.rotation.y -= 0.05 * dt;
  runningLights.offset.x -= 0.06 * dt;
  showUnderside(carrier, stage.camera.position.y < UNDERSIDE_HIDDEN_FROM, now);
});

let deckLitAt = 0;

// Measured in time, not in frames: phones skip some frames, and could skip each one that is due for an update.
on("draw", (now) => {
  const light = carrier?.deck.light;
  if (!light) return;
  const interval = Math.max(2, ops.getQualityPreset().visualUpdateStep) * SIMULATION_STEP_MS;
  if (light.isLit && now - deckLitAt < interval - 1) return;
  deckLitAt = now;
  light.update();
});

function showUnderside(model: Carrier, isVisible: boolean, now: number): void {
  if (isVisible && !model.underside) {
    model.underside = buildUnderside(model.kit);
    model.group.add(keepTreeAlive(model.underside.group));
    applySectorColor();
  }
  if (!model.underside) return;
  model.underside.group.visible = isVisible;
  if (isVisible) model.underside.animate(now / 1000);
}
