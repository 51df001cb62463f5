/** The missile salvo: fires heavy missiles at the most urgent threats, then recharges. */

import { speak } from "../../../core/browser/speak";
import { SIMULATION_STEP_MS } from "../../../core/loop/frame-loop";
import { isPlaying } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import { publish, services } from "../../../core/services";
import { getWeapon } from "../../../core/state/lookups";
import { run, shakeCamera } from "../../../core/state/run";
import { isUnlocked } from "../../../core/state/unlocks";
import { playNoiseBurst, playPitchDrop } from "../../../engine/audio/plain-sounds";
import { vibrate } from "../vibration";
import { clearMissiles, launchMissile, missiles, stepMissiles } from "./missiles";
import { mostUrgentTargets } from "./salvo-targets";

const MISSILES = 6;
const RECHARGE_MS = 14_000;
const SPLASH_RADIUS = 1.6;
/** A missile does as much damage as this many seconds of the equipped gun's fire, but not less than the minimum. */
const DPS_SECONDS = 1.1;
const MIN_DAMAGE = 4;
const NO_TARGET = "Salvo: no target in range.";

/** Changed by the pilot's talents: extra missiles, and factors on the rest. */
const mods = { count: 0, cooldown: 1, damage: 1, radius: 1 };

/** Times are in ms of simulated time since the start of the run. */
const state = { clock: 0, readyAt: 0, missiles };

export const missileCount = () => MISSILES + mods.count;
const recharge = () => RECHARGE_MS * mods.cooldown;

/** Remaining cooldown, in ms and as a share of the whole. */
export function salvoLeft(): { ms: number; share: number } {
  const ms = Math.max(0, Math.round(state.readyAt - state.clock));
  return { ms, share: ms / recharge() };
}

function launch(): boolean {
  if (!isPlaying() || run.isDown || !isUnlocked("salvo") || salvoLeft().ms > 0) return false;
  const targets = mostUrgentTargets(missileCount());
  if (targets.length === 0) {
    speak(NO_TARGET, 900);
    ops.showMegaToast(NO_TARGET, "", { ms: 900 });
    return false;
  }
  state.readyAt = state.clock + recharge();
  services.virizaLive?.count("salvos");
  const damage = Math.max(MIN_DAMAGE, DPS_SECONDS * getWeapon().dps) * mods.damage;
  for (const [i, target] of targets.entries()) {
    launchMissile(target, i / targets.length, i, { damage, splash: SPLASH_RADIUS * mods.radius });
  }
  shakeCamera(0.12);
  playNoiseBurst(0.35, 0.08, 900);
  playPitchDrop(150, 42, 0.4, 0.12, "sine");
  services.VirizaTurret?.kick(1);
  vibrate(40);
  ops.updateHud();
  return true;
}

function reset(): void {
  state.clock = state.readyAt = 0;
  clearMissiles();
}

on("runStep", () => {
  state.clock += SIMULATION_STEP_MS;
  stepMissiles();
});

on("fieldCleared", reset);
on("runEnded", reset);

declare module "../../../core/services" {
  interface Services {
    virizaSalvo: {
      version: string;
      /** Fires a salvo; false if it isn't possible now. */
      launch(): boolean;
      ready(): boolean;
      mods: typeof mods;
      state: typeof state;
    };
  }
}

publish("virizaSalvo", { version: "1.3.1", launch, ready: () => salvoLeft().ms === 0, mods, state });
