/** Cross beams: two beams sweep the same area in opposite directions, the second one slightly later. */
import type { EnemyRecord } from "../../../core/state/records";
import { type Beam, startBeam } from "./beam";
import { banner } from "./kit";
import { register } from "./registry";

register("crossbeam", {
  start(boss: EnemyRecord): Beam[] {
    const first = startBeam(boss);
    const second = startBeam(boss, first.from < first.to ? -1 : 1);
    second.tele += 250;
    banner("Warning", "Cross beams", "#5ad1ff", 1600);
    return [first, second];
  },
  // Only the two beams run, and they have their own steps.
  step: () => true,
  cleanup() {},
});
