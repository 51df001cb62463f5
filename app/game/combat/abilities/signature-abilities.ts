/** The nine signature abilities by ship, for whoever wants to know or fire one. */
import { publish } from "../../core/services";
import { activeEffects } from "../../engine/effects/timed-effects";
import type { SignatureAbility } from "./signature/ability";
import { afterburner } from "./signature/afterburner";
import { arcBarrage } from "./signature/arc-barrage";
import { bastionDome } from "./signature/bastion-dome";
import { gravityLens } from "./signature/gravity-lens";
import { miningDrones } from "./signature/mining-drones";
import { phaseShift } from "./signature/phase-shift";
import { plasmaNova } from "./signature/plasma-nova";
import { singularity } from "./signature/singularity";
import { solarLance } from "./signature/solar-lance";

const ABILITIES: Readonly<Record<string, SignatureAbility>> = {
  scout: arcBarrage,
  knight: bastionDome,
  spark: afterburner,
  lunar: gravityLens,
  plasma: plasmaNova,
  miner: miningDrones,
  void: singularity,
  sentinel: solarLance,
  phantom: phaseShift,
};

declare module "../../core/services" {
  interface Services {
    VirizaAbilitiesV2: {
      /** A ship's ability; the scout's for an unknown ship. */
      get(heroId: string): SignatureAbility;
      /** The ships that have one. */
      list(): string[];
      /** The number of live effects. */
      activeEffects(): number;
    };
  }
}

publish("VirizaAbilitiesV2", {
  get: (heroId) => ABILITIES[heroId] ?? arcBarrage,
  list: () => Object.keys(ABILITIES),
  activeEffects,
});
