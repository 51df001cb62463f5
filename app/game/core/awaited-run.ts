/** Stand-ins for the run flow, the score and the welcome screen, until their rooms are built. */
import type { Object3D, Vector3Like } from "three";
import { awaited } from "./operations";
import { randomBetween } from "./random";
import type {
  CombatTarget,
  EnemyProjectileRecord,
  EnemyRecord,
  EnemyRole,
  GroundHazardRecord,
  MissionObjective,
  SectorDifficulty,
  WavePlan,
  WaveProgress,
} from "./records";
import { run } from "./run";
import { type CampaignRoute, type RunModule, SECTOR_MODIFIERS, type SectorModifier } from "./tables";

const noObjective: MissionObjective = {
  id: "",
  name: "",
  description: "",
  reward: 0,
  target: 1,
  startCoins: 0,
  startEnemies: 0,
  startVirizas: 0,
  completed: false,
};

const noProgress: WaveProgress = {
  virizaTarget: 0,
  enemyTarget: 0,
  bossRequired: false,
  remainingEnemies: 0,
  virizaKills: 0,
  regularEnemyKills: 0,
  bossKillsNeeded: 0,
  bossKilled: false,
  totalRequired: 0,
  totalDone: 0,
  meteorsComplete: false,
  enemiesComplete: false,
  bossComplete: false,
  objectivesComplete: false,
  complete: false,
};

// A run: start, end, clearing

declare module "./operations" {
  interface Operations {
    /** Starts a new run; false when it may not start. The play lease, outermost, makes the answer a promise. */
    startGame(): boolean | Promise<boolean>;
    /** The launch and start buttons: resumes the paused run, else starts one. */
    startGameFromMenu(): void;
    /** Ends the run; nothing outside one. An empty message shows the run's summary. */
    gameOver(message?: string): void;
    /** Removes every live object of the run, effects included. */
    clearRunObjects(): void;
    /** Removes every live object but the effects. */
    clearDangerObjects(): void;
    /** Removes the mines and hazards on the deck. */
    clearGroundMines(): void;
  }
}

awaited("startGame", () => false);
awaited("startGameFromMenu", () => {});
awaited("gameOver", () => {});
awaited("clearRunObjects", () => {});
awaited("clearDangerObjects", () => {});
awaited("clearGroundMines", () => {});

// Sectors and waves

declare module "./operations" {
  interface Operations {
    /** The sector as the health and speed formulas see it. */
    getFairSectorDifficulty(): SectorDifficulty;
    /** What the present wave asks for. */
    getWavePlan(): WavePlan;
    /** Resets the wave's counters and shows its status line. */
    prepareWave(): void;
    /** Counts a lost meteor, so that another comes in its place. */
    addVirizaReplacementSpawn(reason?: "missed" | "platform" | "deckShot"): void;
    /** Makes a sector (from 0) the present one and dresses the scene for it; quiet: without message, effects and sound. */
    applyLevel(index: number, quiet?: boolean): void;
    /** The sector's modifier joined with the active route. */
    getSectorModifier(): SectorModifier;
    /** Leaves the break and opens the next wave. */
    startNextWave(now: number): void;
    /** Leaves the break and opens the next sector; after the last one the run is complete. */
    startNextLevel(now: number): void;
    /** Ends breaks that are over and waves whose goals are met; once per step, also during breaks. */
    maybeAdvanceLevel(now: number): void;
    /** Closes the wave and opens its pause; after the boss wave the whole sector. */
    completeWave(now: number): void;
    /** Closes the sector: bonus, score checkpoint, directive, reward pause. */
    completeLevel(now: number): void;
    /** Gets a stalled wave moving again; it completes nothing. */
    forceCompleteStalledWave(now: number, reason?: "timeout" | "no-progress"): void;
    /** Raiders that have stalled a wave for too long withdraw. */
    retireStalledRaiders(now: number): void;
    /** How far the present wave is. */
    getWaveProgressSummary(plan?: WavePlan): WaveProgress;
    /** The HUD's line on the wave. */
    getWaveProgressDisplayText(plan?: WavePlan): string;
    /** One decision of the spawn director. */
    updateSpawns(now: number): void;
    /** How many meteors may be in the sky at once. */
    getMaxActiveVirizas(): number;
  }
}

awaited("getFairSectorDifficulty", () => ({
  sector: run.levelIndex + 1,
  postSectorSix: 0,
  rawLateIndex: 0,
  earlyIndex: 0,
  lateIndex: 0,
}));
awaited("getWavePlan", () => ({ regularTarget: 0, enemyTarget: 0, boss: false, totalTarget: 0 }));
awaited("prepareWave", () => {});
awaited("addVirizaReplacementSpawn", () => {});
awaited("applyLevel", () => {});
awaited("getSectorModifier", () => SECTOR_MODIFIERS[0] as SectorModifier);
awaited("startNextWave", () => {});
awaited("startNextLevel", () => {});
awaited("maybeAdvanceLevel", () => {});
awaited("completeWave", () => {});
awaited("completeLevel", () => {});
awaited("forceCompleteStalledWave", () => {});
awaited("retireStalledRaiders", () => {});
awaited("getWaveProgressSummary", () => ({ ...noProgress }));
awaited("getWaveProgressDisplayText", () => "");
awaited("updateSpawns", () => {});
awaited("getMaxActiveVirizas", () => 6);

// The reward pause

declare module "./operations" {
  interface Operations {
    /** Draws the offers and opens the reward overlay. */
    showRewardPause(type: "wave" | "level", message: string): void;
    /** Draws the offered modules and routes anew. */
    renderRewardChoices(): void;
    /** Makes the chosen module and route active. */
    claimSelectedRewardChoices(): void;
    /** What a module gives at once: armour, carrier repair, coins. */
    applyRunModuleImmediateEffect(moduleId: string): void;
    /** The repair button: hull and armour for coins. */
    repairFromRewardPause(): void;
    /** The shop button of the reward overlay. */
    openRewardShop(): void;
    /** The continue button: leaves the pause for a countdown. */
    continueRewardPause(): void;
    /** The modules on offer, three by default. */
    pickRunModuleChoices(count?: number): RunModule[];
    /** The routes on offer, three by default. */
    pickCampaignRoutes(count?: number): CampaignRoute[];
  }
}

awaited("showRewardPause", () => {});
awaited("renderRewardChoices", () => {});
awaited("claimSelectedRewardChoices", () => {});
awaited("applyRunModuleImmediateEffect", () => {});
awaited("repairFromRewardPause", () => {});
awaited("openRewardShop", () => {});
awaited("continueRewardPause", () => {});
awaited("pickRunModuleChoices", () => []);
awaited("pickCampaignRoutes", () => []);

// The sector's directive

declare module "./operations" {
  interface Operations {
    /** The directive of a sector, by default the present one. */
    createMissionObjective(index?: number): MissionObjective;
    /** How much of a directive is done. */
    getMissionObjectiveValue(objective?: MissionObjective | null): number;
    /** The same as a short text. */
    getMissionObjectiveProgressText(objective?: MissionObjective | null): string;
    /** Whether its goal is met right now. */
    isMissionObjectiveComplete(objective?: MissionObjective | null): boolean;
    /** Pays the present directive once; true when it paid now. */
    awardMissionObjectiveIfComplete(): boolean;
  }
}

awaited("createMissionObjective", () => ({ ...noObjective }));
awaited("getMissionObjectiveValue", () => 0);
awaited("getMissionObjectiveProgressText", () => "");
awaited("isMissionObjectiveComplete", () => false);
awaited("awardMissionObjectiveIfComplete", () => false);

// Menu pause and run time

declare module "./operations" {
  interface Operations {
    /** Shows the command deck. */
    openMenu(): void;
    /** Hides it; an open reward pause shows again. */
    closeMenu(): void;
    /** The menu button: pauses the run and opens the menu, or closes it and resumes. */
    toggleMenu(): void;
    /** The run stands still behind the menu. */
    pauseRunForMenu(): void;
    /** The run goes on; every run time moves forward by the pause. */
    resumeMenuPausedRun(): void;
    /** Moves every run time forward by so many ms. */
    shiftRunTimersAfterPause(pauseDuration: number): void;
    /** Moves the fields named ...At and ...Until in a record, a list or a nest of them. */
    shiftRuntimeTimestampFields<T>(holder: T, pauseDuration: number): T;
    /** Whole seconds of the run, pauses left out. */
    getRunSeconds(): number;
    /** Refreshes the quest tracker once per run second. */
    checkQuests(now: number): void;
  }
}

awaited("openMenu", () => {});
awaited("closeMenu", () => {});
awaited("toggleMenu", () => {});
awaited("pauseRunForMenu", () => {});
awaited("resumeMenuPausedRun", () => {});
awaited("shiftRunTimersAfterPause", () => {});
awaited("shiftRuntimeTimestampFields", (holder) => holder);
awaited("getRunSeconds", () => 0);
awaited("checkQuests", () => {});

// Score

declare module "./operations" {
  interface Operations {
    /** Every score source scales by it: 1 + 0.1 for each sector before this one. */
    sectorScoreMultiplier(index?: number): number;
    /** Adds points to the run and the sector; gives the points added. */
    addRunScore(points: number): number;
    /** The same, with a popup. */
    awardScoreBonus(label: string, points: number): number;
    /** One popup line. */
    showScorePopup(label: string, points: number): void;
    /** Paid once per wave. */
    awardWaveClearBonus(): number;
    /** Paid once per sector. */
    awardSectorClearBonus(): number;
  }
}

awaited("sectorScoreMultiplier", () => 1);
awaited("addRunScore", () => 0);
awaited("awardScoreBonus", () => 0);
awaited("showScorePopup", () => {});
awaited("awardWaveClearBonus", () => 0);
awaited("awardSectorClearBonus", () => 0);

// The welcome screen

declare module "./operations" {
  interface Operations {
    /** Whether a pilot may play under their name; asks for one if not. */
    ensurePilotName(): boolean;
    /** The same for the welcome screen's buttons. */
    ensurePilotNameFromWelcome(): boolean;
    /** Brings the welcome screen in line with the record. */
    updateWelcomeMenuState(): void;
    /** Hides the welcome screen; false while the pilot has no name. */
    dismissWelcomeScreen(): boolean;
    /** Asks the desktop window to close. */
    quitGame(): void;
  }
}

awaited("ensurePilotName", () => true);
awaited("ensurePilotNameFromWelcome", () => true);
awaited("updateWelcomeMenuState", () => {});
awaited("dismissWelcomeScreen", () => true);
awaited("quitGame", () => {});

// Helpers of the fight

declare module "./operations" {
  interface Operations {
    /** A spot spread evenly over a disc round the deck's centre. */
    randomPointInCircle(radius: number): { x: number; z: number };
    /** Turns an object's +z along a velocity, then rolls it about its own z. */
    alignMeshToVelocity(mesh: Object3D, velocity: Vector3Like, roll?: number): void;
    /** The height at which a meteor strikes the deck. */
    getVirizaPlatformImpactY(item: { radius?: number }): number;
    /** A raider's role, by chance. */
    pickEnemyRole(): EnemyRole;
    /** Sideways offset of an enemy in its pack. */
    getEnemyPackOffset(enemy: EnemyRecord): number;
    /** Milliseconds to its next volley. */
    getEnemyShotCooldown(enemy: EnemyRecord): number;
    /** Collision radius of a boss's shot. */
    getBossProjectileRadius(style: string): number;
    /** Weight of a role for the targeting. */
    getEnemyRoleThreat(role: string): number;
    /** Removes an enemy's shot, with a burst if wanted. */
    removeEnemyProjectile(projectile: EnemyProjectileRecord, burst?: boolean): void;
    /** Removes a mine or hazard from the deck, with a burst if wanted. */
    removeGroundHazard(item: GroundHazardRecord, burst?: boolean): void;
    /** A mine appears. */
    emitMineSpawnEffect(position: Vector3Like, color: number): void;
    /** Shows an ordinary meteor's health bar, for 1700 ms by default. */
    revealVirizaHealthBar(item: CombatTarget, duration?: number): void;
    /** Whether a target is still in play. */
    isCombatTargetActive(target: CombatTarget | null | undefined): boolean;
    /** All active targets: ships, meteors, mines. */
    getSelectableCombatTargets(): CombatTarget[];
    /** Drops the target lock. */
    clearCombatTargetLock(): void;
    /** Distance from the ship to the nearest threat. */
    findClosestThreatDistance(): number;
    /** The fight's step: heat, pressure, firing, shots. */
    updateCombat(now: number): void;
    /** Ends a combo whose time is over. */
    expireComboIfNeeded(now: number): void;
  }
}

awaited("randomPointInCircle", (radius) => {
  const angle = randomBetween(0, Math.PI * 2);
  const distance = radius * Math.sqrt(randomBetween(0, 1));
  return { x: Math.cos(angle) * distance, z: Math.sin(angle) * distance };
});
awaited("alignMeshToVelocity", (mesh, velocity) => {
  mesh.lookAt(mesh.position.clone().add(velocity));
});
awaited("getVirizaPlatformImpactY", (item) => Math.max(0.18, (item.radius || 0.55) * 0.58));
awaited("pickEnemyRole", () => "fighter");
awaited("getEnemyPackOffset", () => 0);
awaited("getEnemyShotCooldown", () => 1600);
awaited("getBossProjectileRadius", () => 0.34);
awaited("getEnemyRoleThreat", () => 24);
awaited("removeEnemyProjectile", () => {});
awaited("removeGroundHazard", () => {});
awaited("emitMineSpawnEffect", () => {});
awaited("revealVirizaHealthBar", () => {});
awaited("isCombatTargetActive", () => false);
awaited("getSelectableCombatTargets", () => []);
awaited("clearCombatTargetLock", () => {});
awaited("findClosestThreatDistance", () => Number.POSITIVE_INFINITY);
awaited("updateCombat", () => {});
awaited("expireComboIfNeeded", () => {});
