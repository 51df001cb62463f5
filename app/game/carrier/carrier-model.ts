/** The carrier in the scene: stands there from the first frame, burns, turns, and wears the sector's colour. */
import { type Group, Object3D } from "three";
import { after, ops, wrap } from "../core/operations";
import { random } from "../core/random";
import { run } from "../core/run";
import { publish } from "../core/services";
import { stage } from "../core/stage";
import { LEVELS, type SectorRow } from "../core/tables";
import { buildCarrier, CARRIER_SCALE, type Carrier, FLAME_HEIGHT } from "./carrier-parts";

declare module "../core/services" {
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

let carrier: Carrier | undefined;
let due = true;

publish("virizaCarrierV2", {
  rebuild() {
    carrier?.group.removeFromParent();
    due = true;
  },
  get group() {
    return carrier?.group ?? null;
  },
  ready: () => !due && Boolean(carrier?.group.parent),
});

after("addWorld", "carrier-model", () => {
  try {
    build();
  } catch (error) {
    console.warn("The carrier model could not be built; a plain deck stands in:", error);
    ops.addPlainDeck();
  }
});
after("applyLevel", "carrier-model", wearSectorColor);

function build(): void {
  due = false;
  carrier = buildCarrier();
  wearSectorColor();
  stage.scene.add(carrier.group);
}

function wearSectorColor(): void {
  const { ring } = (LEVELS[run.levelIndex] ?? LEVELS[0]) as SectorRow;
  for (const material of carrier?.sectorMaterials ?? []) material.color.setHex(ring);
}

/** Whatever lands on the deck may land anywhere on it, also beyond the play area. */
wrap("randomPointInCircle", "carrier-model", (next) => (radius) => next(radius * CARRIER_SCALE));

after("frame", "carrier-model", (_, now, frameScale) => {
  if (due) build();
  if (carrier) animate(carrier, now / 1000, Math.min(0.05, frameScale / 60));
});

const flame = new Object3D();
/** From this height on a camera that sees the whole carrier sees nothing below its rim. */
const HIDES_UNDERSIDE = 9;

/** One drawn frame at `t` seconds, `dt` seconds after the last. */
function animate({ halo, runningLights, underside, ...engines }: Carrier, t: number, dt: number): void {
  halo.rotation.y -= 0.05 * dt;
  runningLights.offset.x -= 0.06 * dt;
  underside.visible = stage.camera.position.y < HIDES_UNDERSIDE;
  if (underside.visible) burn(engines, t);
}

function burn(
  { flames, flamePlaces, keelGlow }: Pick<Carrier, "flames" | "flamePlaces" | "keelGlow">,
  t: number,
): void {
  for (const [i, { x, z, phase }] of flamePlaces.entries()) {
    flame.position.set(x, FLAME_HEIGHT, z);
    flame.scale.y = 0.85 + 0.08 * Math.sin(9 * t + phase) + 0.05 * random();
    flame.updateMatrix();
    flames.setMatrixAt(i, flame.matrix);
  }
  flames.instanceMatrix.needsUpdate = true;
  flames.material.opacity = 0.45 + 0.06 * Math.sin(7 * t);
  keelGlow.opacity = 0.75 + 0.15 * Math.sin(1.6 * t);
}
