/** The signature ability of each ship. */
import { publish } from "../../core/services";
import { type HeroId, toHeroId } from "../../core/tables";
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

const ABILITIES: Readonly<Record<HeroId, SignatureAbility>> = {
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
      /** A ship's ability; an unknown ship gets the scout's. */
      get(heroId: string): SignatureAbility;
      /** Ids of all ships that have one. */
      list(): string[];
      /** Number of effects that are still running. */
      activeEffects(): number;
    };
  }
}

publish("VirizaAbilitiesV2", {
  get: (heroId) => ABILITIES[toHeroId(heroId)],
  list: () => Object.keys(ABILITIES),
  activeEffects,
});
