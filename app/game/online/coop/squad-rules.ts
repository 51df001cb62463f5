/** Coin bonus, team combo, and the rules of the squad modes. */

import { updateVirizaHealthBar } from "../../combat/threats/health-bar";
import { dismissTopDialog } from "../../core/browser/dialogs";
import { clock } from "../../core/loop/clock";
import { isCombatActive } from "../../core/loop/run-clock";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { raiseCoins } from "../../core/state/earnings";
import { run, shakeCamera } from "../../core/state/run";
import { emitEnergyRing, emitGlowFlash } from "../../engine/effects/emitters";
import { sendCarrier } from "./shared-carrier";
import { sendAllMeteors } from "./shared-meteors";
import { isFighting, squad } from "./squad";
import { showSquadBanner } from "./squad-banner";

const COINS_PER_MATE = 0.1;
const MAX_MATES = 3;
/** After this time a checkpoint closes by itself, so that nobody waits long for another pilot. */
const CHECKPOINT_MS = 15_000;
const GOLD = 0xffd166;
const NOTICE = "coopCheckpoint";

/** In percent. */
export const coinBonus = (mates = squad.mates.length) => Math.round(100 * COINS_PER_MATE * Math.min(MAX_MATES, mates));

wrap("getRunModuleBonuses", "coop", (next) => () => {
  return raiseCoins(next(), ops.isFlyingWithSquad() ? 1 + coinBonus() / 100 : 1);
});

/** Two pilots have called fleet support at the same time: all guns deal more damage, and every meteor loses half its health. */
export function playTeamCombo(names: readonly string[]): void {
  showSquadBanner("TEAM COMBO", names.join(" + "), "#ffd166");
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

/** When the checkpoint was opened; 0 if none is open. */
let checkpointAt = 0;
let extraMeteorAt = 0;

/** Call it in each frame. */
export function updateModes(): void {
  if (!ops.isFlyingWithSquad()) {
    checkpointAt = 0;
    return;
  }
  const now = clock.now();
  if (isCombatActive() && !ops.isSquadClient()) fillSky(now);
  if (squad.mode === "survival") {
    if (run.rewardPause) ops.continueRewardPause();
    else if (isCombatActive() && !ops.isSquadClient()) addMeteors(now);
    return;
  }
  if (!run.rewardPause) {
    if (checkpointAt > 0) ops.endNotices(NOTICE);
    checkpointAt = 0;
  } else if (checkpointAt === 0) {
    checkpointAt = now;
    // Without a kind, toasts are shown before those about gains, which often wait at a checkpoint.
    ops.showMegaToast("Checkpoint: The squad continues in 15 s", "", { id: NOTICE, ms: 5000 });
  } else if (now - checkpointAt > CHECKPOINT_MS) {
    checkpointAt = 0;
    dismissTopDialog(); // a dialog that was opened at the checkpoint would cover the fight
    ops.continueRewardPause();
  }
}

const FILL_INTERVAL_MS = 250;
let skyFilledAt = 0;
/** Ids of the pilots who were fighting at the last check. */
let lastFlying = "";

/**
 * Several ships can shoot down a beginner's meteors faster than new ones come. So there is always at least one meteor
 * for each pilot who flies. And a pilot who has just joined, starts a new wave or comes back from a pause gets those that
 * are already falling, and the carrier as it is: this page may be the next host at any moment.
 */
function fillSky(now: number): void {
  if (now - skyFilledAt < FILL_INTERVAL_MS) return;
  skyFilledAt = now;
  const pilots = squad.players.filter(isFighting);
  if (ops.hasFightingMate() && run.obstacles.length < pilots.length) ops.spawnObstacle(now);
  const flying = pilots.map(({ id }) => id).join();
  if (flying !== lastFlying) {
    sendAllMeteors();
    sendCarrier();
  }
  lastFlying = flying;
}

/** Survival: additional meteors, more often with each wave. */
function addMeteors(now: number): void {
  const interval = Math.max(1500, 5200 - 260 * run.waveIndex);
  if (now - extraMeteorAt <= interval) return;
  extraMeteorAt = now;
  ops.spawnObstacle(now);
}
