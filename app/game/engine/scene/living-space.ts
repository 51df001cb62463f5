/** Slow life far behind the carrier: a gas giant, clouds and ships on their way. None of it touches play. */
import { Group } from "three";
import { on } from "../../core/moments";
import { publish } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { createGasGiant, type GasGiant } from "./gas-giant";
import { createNebulaClouds, type NebulaClouds } from "./nebula-clouds";
import { getQualityNumber } from "./quality";
import { skyNumber, skyPalette } from "./sky-palettes.data";
import { createTraffic, type Traffic } from "./traffic";

declare module "../../core/services" {
  interface Services {
    virizaSpaceLife: {
      status(): { built: boolean; ships: number; clouds: number; palette: number };
    };
  }
}

/**
 * Undefined until addLivingSpace has run; the handlers below may be called earlier and then leave
 * the scenery alone.
 */
let space: { planet: GasGiant; clouds: NebulaClouds; traffic: Traffic } | undefined;
let palette = -1;

publish("virizaSpaceLife", {
  status: () => ({
    built: Boolean(space),
    ships: space?.traffic.ships.length ?? 0,
    clouds: space?.clouds.group.children.length ?? 0,
    palette,
  }),
});

/**
 * Meant to run once: a second call would add another backdrop and leave the first in the scene
 * without updates. The number of clouds is fixed here by the current quality, while the number of
 * ships is asked for again in every frame.
 */
export function addLivingSpace(): void {
  space = {
    planet: createGasGiant(),
    clouds: createNebulaClouds(getQualityNumber(0, 2, 3)),
    traffic: createTraffic(),
  };
  const root = new Group();
  root.name = "spaceLifeBackdrop";
  root.add(space.planet.group, space.clouds.group, space.traffic.group);
  stage.scene.add(root);
  // Events that came before `space` was set found no scenery to change, so both handlers run once
  // here.
  wearPalette();
  frame();
}
on("sectorShown", wearPalette);
on("cameraFramed", frame);

function frame(): void {
  space?.planet.frame(stage.camera.aspect);
}

/**
 * The palette number is updated even without scenery, so status() may report a palette while
 * `built` is false.
 */
function wearPalette(): void {
  palette = skyNumber(run.levelIndex);
  space?.planet.wear(skyPalette(palette));
  space?.clouds.wear(skyPalette(palette));
}

on("frame", (now, frameScale) => {
  if (!space) return;
  // A frameScale of 1 gives 1/60 s. Above 6 the step is held at 0.1 s, so a long gap between
  // frames causes no jump in what moves by dt; `t` is not limited.
  const [t, dt] = [now / 1000, Math.min(0.1, frameScale / 60)];
  space.planet.turn(dt);
  space.clouds.drift(t);
  space.traffic.fly(t, dt, getQualityNumber(0, 2, 4));
});
