/** What flying together pays, and how each mode keeps the squad together. */

import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { dismissTopDialog } from "../../core/browser/dialogs";
import { clock } from "../../core/loop/clock";
import { isRunGoing } from "../../core/loop/run-clock";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { coinRaiser } from "../../core/state/earnings";
import { run, shakeCamera } from "../../core/state/run";
import { emitEnergyRing, emitGlowFlash } from "../../engine/effects/emitters";
import { showNews } from "./news";
import { squad } from "./squad";

const COINS_PER_MATE = 0.1;
const MOST_MATES = 3;
/** A checkpoint waits so long for the slowest pilot, in ms. */
const CHECKPOINT_MS = 15_000;
const GOLD = 0xffd166;
const NOTICE = "coopCheckpoint";

/** What the coins of a run in company grow by, in percent. */
export const coinBonus = (mates = squad.mates.length) => Math.round(100 * COINS_PER_MATE * Math.min(MOST_MATES, mates));

const raiseCoins = coinRaiser();

wrap("getRunModuleBonuses", "coop", (next) => () => {
  return raiseCoins(next(), ops.isInCompany() ? 1 + coinBonus() / 100 : 1);
});

/** Two pilots have called support at the same time: all guns hit harder, and every meteor loses half of its health. */
export function playTeamCombo(names: readonly string[]): void {
  showNews("TEAM COMBO", names.join(" + "), "#ffd166");
  services.virizaFleetSupportV53?.activate({
    playerName: "Squad",
    effect: { id: "team-combo", label: "Team combo", damageMultiplier: 1.3, durationMs: 8000 },
  });
  emitEnergyRing({ x: 0, y: 0.3, z: 0 }, GOLD, 3.2, 0.12);
  shakeCamera(0.4);
  if (!run.gameRunning || ops.isSquadClient()) return;
  for (const meteor of [...run.obstacles]) {
    meteor.health -= meteor.maxHealth / 2;
    emitGlowFlash(meteor.mesh.position, GOLD, 0.7, 12);
    updateVirizaHealthBar(meteor);
    if (meteor.health <= 0) ops.destroyViriza(meteor, true);
  }
}

/** When the open checkpoint was first seen; 0 without one. */
let checkpointAt = 0;
let pressureAt = 0;

/** One drawn frame. */
export function keepTogether(): void {
  if (!ops.isInCompany()) {
    checkpointAt = 0;
    return;
  }
  const now = clock.now();
  if (squad.mode === "survival") {
    if (run.rewardPause) ops.continueRewardPause();
    else if (isRunGoing() && !ops.isSquadClient()) addPressure(now);
    return;
  }
  if (!run.rewardPause) {
    if (checkpointAt > 0) ops.endNotices(NOTICE);
    checkpointAt = 0;
  } else if (checkpointAt === 0) {
    checkpointAt = now;
    ops.showMegaToast("Checkpoint: The squad continues in 15 s", "", { id: NOTICE, ms: 5000 }); // before any gain
  } else if (now - checkpointAt > CHECKPOINT_MS) {
    checkpointAt = 0;
    dismissTopDialog(); // one that was opened here would lie over the fight
    ops.continueRewardPause();
  }
}

/** Survival: meteors on top of the wave's own, more with each wave. */
function addPressure(now: number): void {
  const gap = Math.max(1500, 5200 - 260 * run.waveIndex);
  if (now - pressureAt <= gap) return;
  pressureAt = now;
  ops.spawnObstacle(now);
}
