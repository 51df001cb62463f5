/** The salvo: heavy missiles at the greatest threats, whenever it has recharged. Its time stands with the run's. */

import { speak } from "../../../core/browser/spoken";
import { SIMULATION_STEP_MS } from "../../../core/loop/frame-loop";
import { isPlaying } from "../../../core/loop/run-clock";
import { on } from "../../../core/moments";
import { ops } from "../../../core/operations";
import { publish, services } from "../../../core/services";
import { getWeapon } from "../../../core/state/lookups";
import { run, shakeCamera } from "../../../core/state/run";
import { isOpen } from "../../../core/state/unlocks";
import { playNoiseBurst, playPitchDrop } from "../../../engine/audio/plain-sounds";
import { vibrate } from "../vibration";
import { clearMissiles, launchMissile, missiles, stepMissiles } from "./missiles";
import { mostUrgentTargets } from "./salvo-targets";

const MISSILES = 6;
const RECHARGE_MS = 14_000;
const SPLASH = 1.6;
/** Seconds of the mounted gun's fire that one missile is worth, and the least that it does. */
const WORTH = 1.1;
const LEAST_DAMAGE = 4;
const NO_TARGET = "Salvo: no target in range.";

/** What the pilot's talents make of it. */
const mods = { count: 0, cooldown: 1, damage: 1, radius: 1 };

/** In ms of the run, from its start. */
const state = { clock: 0, readyAt: 0, missiles };

export const missileCount = () => MISSILES + mods.count;
const recharge = () => RECHARGE_MS * mods.cooldown;

/** What is left of the recharge: in ms, and as a share. */
export function salvoLeft(): { ms: number; share: number } {
  const ms = Math.max(0, Math.round(state.readyAt - state.clock));
  return { ms, share: ms / recharge() };
}

function launch(): boolean {
  if (!isPlaying() || run.isDown || !isOpen("salvo") || salvoLeft().ms > 0) return false;
  const targets = mostUrgentTargets(missileCount());
  if (targets.length === 0) {
    speak(NO_TARGET, 900);
    ops.showMegaToast(NO_TARGET, "", { ms: 900 });
    return false;
  }
  state.readyAt = state.clock + recharge();
  services.virizaLive?.count("salvos");
  const damage = Math.max(LEAST_DAMAGE, WORTH * getWeapon().dps) * mods.damage;
  for (const [i, target] of targets.entries()) {
    launchMissile(target, i / targets.length, i, { damage, splash: SPLASH * mods.radius });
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
on("runEnded", () => {
  reset();
});

declare module "../../../core/services" {
  interface Services {
    virizaSalvo: {
      version: string;
      /** Sends a salvo; false when none has left. */
      launch(): boolean;
      ready(): boolean;
      mods: typeof mods;
      state: typeof state;
    };
  }
}

publish("virizaSalvo", { version: "1.3.1", launch, ready: () => salvoLeft().ms === 0, mods, state });
