/** Cross beams: two beams sweep the same sector in opposite directions, one a little later. */
import type { EnemyRecord } from "../../core/records";
import { aim, type Beam, startBeam } from "./beam";
import { register } from "./kinds";
import { banner } from "./kit";

register("crossbeam", {
  start(boss: EnemyRecord): Beam[] {
    const first = startBeam(boss);
    const second = startBeam(boss);
    second.from = first.to;
    second.to = first.from;
    second.tele += 250;
    aim(second.line, second.from);
    banner("Warning", "Cross beams", "#5ad1ff", 1600);
    return [first, second];
  },
  // What runs are two plain beams.
  step: () => true,
  cleanup() {},
});
