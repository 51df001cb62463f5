/** Cross beams: two beams sweep the same sector in opposite directions, one a little later. */
import type { EnemyRecord } from "../../../core/state/records";
import { type Beam, startBeam } from "./beam";
import { register } from "./kinds";
import { banner } from "./kit";

register("crossbeam", {
  start(boss: EnemyRecord): Beam[] {
    const first = startBeam(boss);
    const second = startBeam(boss, first.from < first.to ? -1 : 1);
    second.tele += 250;
    banner("Warning", "Cross beams", "#5ad1ff", 1600);
    return [first, second];
  },
  // What runs are two plain beams.
  step: () => true,
  cleanup() {},
});
