/**
 * The animated backdrop far behind the carrier: a gas giant, nebula clouds and passing ships. It doesn't affect
 * gameplay.
 */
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
 * Undefined until addSpaceBackdrop has run. The event handlers below can fire earlier, so each of
 * them allows for that.
 */
let backdrop: { planet: GasGiant; clouds: NebulaClouds; traffic: Traffic } | undefined;
/**
 * Stays -1 until a palette has been chosen, then 0 to 7.
 */
let palette = -1;

publish("virizaSpaceLife", {
  status: () => ({
    built: Boolean(backdrop),
    ships: backdrop?.traffic.ships.length ?? 0,
    clouds: backdrop?.clouds.group.children.length ?? 0,
    palette,
  }),
});

export function addSpaceBackdrop(): void {
  backdrop = {
    planet: createGasGiant(),
    clouds: createNebulaClouds(getQualityNumber(0, 2, 3)),
    traffic: createTraffic(),
  };
  const root = new Group();
  root.name = "spaceLifeBackdrop";
  root.add(backdrop.planet.group, backdrop.clouds.group, backdrop.traffic.group);
  stage.scene.add(root);
  // Both calls work through `backdrop`, so they must follow its assignment. They catch up on
  // events that fired before it existed.
  applyPalette();
  fitCamera();
}
on("sectorShown", applyPalette);
on("cameraFramed", fitCamera);

/** Low quality has neither clouds nor ships. They disappear at once when the game lowers its quality in a fight. */
on("qualityChanged", () => {
  if (!backdrop) return;
  const { clouds, traffic } = backdrop;
  clouds.group.visible = traffic.group.visible = getQualityNumber(0, 1, 1) > 0;
});

function fitCamera(): void {
  backdrop?.planet.fitAspect(stage.camera.aspect);
}

function applyPalette(): void {
  // The palette number is itself a valid sector index, since 0 to 7 map to themselves: sector
  // index 8 gives 0, and skyPalette(0) is the same sky.
  palette = skyNumber(run.levelIndex);
  backdrop?.planet.setPalette(skyPalette(palette));
  backdrop?.clouds.setPalette(skyPalette(palette));
}

on("frame", (now, frameScale) => {
  if (!backdrop) return;
  // `now` is in milliseconds, `t` and `dt` in seconds. A frame scale of 1 is 1/60 s; after a long
  // pause, a scale of 12 would give 0.2 s, which is cut to 0.1 so that nothing jumps.
  const [t, dt] = [now / 1000, Math.min(0.1, frameScale / 60)];
  backdrop.planet.update(dt);
  backdrop.clouds.update(t);
  // The wanted number is passed in every frame, so a change of quality takes effect at once: with
  // 0, the update removes all ships.
  backdrop.traffic.update(t, dt, getQualityNumber(0, 2, 4));
});
