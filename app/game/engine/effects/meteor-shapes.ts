/** Stretches each new meteor in one of four ways, so that meteors look less alike. */
import { after } from "../../core/operations";
import type { VirizaVisual } from "../../core/state/records";
import { random } from "../../core/values/random";

const SHAPES = [
  [1.1, 0.82, 0.76],
  [1.22, 1.08, 1.22],
  [0.96, 1.16, 0.96],
  [0.92, 1.02, 1.22],
] as const;

let count = 0;

after("spawnObstacle", "meteor-shapes", (meteor) => {
  const visual = meteor?.mesh.userData.virizaVisual as VirizaVisual | undefined;
  const [x, y, z] = SHAPES[(count++ + Math.floor(random() * 4)) % 4] as (typeof SHAPES)[number];
  if (!visual) return;
  visual.rock.scale.multiply({ x, y, z });
  visual.size *= Math.max(x, y, z);
});
