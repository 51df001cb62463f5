/**
 * The bot that flies the campaign to measure its difficulty. It runs inside the game's page and plays like an average
 * player: it looks at the scene ten times per second, reacts a fifth of a second later, steers slightly inaccurately,
 * and ends its run after half an hour.
 */
import { Vector3 } from "three";
import { trigger } from "../../app/game/combat/flight/controls/trigger.ts";
import { pushStick, THUMB_STICK } from "../../app/game/combat/flight/stick-movement.ts";
import { threatAt } from "../../app/game/combat/flight/threat-prediction.ts";
import { capsules } from "../../app/game/combat/threats/power-ups/capsules.ts";
import { topDialog } from "../../app/game/core/browser/dialogs.ts";
import { clock } from "../../app/game/core/loop/clock.ts";
import { SIMULATION_STEP_MS } from "../../app/game/core/loop/frame-loop.ts";
import { isCombatActive } from "../../app/game/core/loop/run-clock.ts";
import { ops } from "../../app/game/core/operations.ts";
import { services } from "../../app/game/core/services.ts";
import { getWeaponLevel } from "../../app/game/core/state/lookups.ts";
import { progress } from "../../app/game/core/state/progress.ts";
import { isCampaignWon, run } from "../../app/game/core/state/run.ts";
import { stage } from "../../app/game/core/state/stage.ts";
import { isUnlocked } from "../../app/game/core/state/unlocks.ts";
import { seededRandom } from "../../app/game/core/values/random.ts";
import { repairFromRewardPause } from "../../app/game/progression/run/checkpoint.ts";
import { getRunSeconds } from "../../app/game/progression/run/run-time.ts";
import { advance, openGame } from "../../test/open-game.ts";
import { goShopping } from "./shopping.ts";

interface Habits {
  flies: boolean;
  buys: "everything" | "guns" | "nothing";
  /** Delay until it reacts, in looks (tenths of a second). */
  reaction: number;
  /** Maximum steering error. */
  error: number;
}

const AVERAGE = { reaction: 2, error: 0.3 };

const PILOTS = {
  decent: { flies: true, buys: "everything", ...AVERAGE },
  /** Reacts after half a second and steers half as accurately. */
  clumsy: { flies: true, buys: "everything", reaction: 5, error: 0.6 },
  /** Never steers. */
  idle: { flies: false, buys: "everything", ...AVERAGE },
  /** Doesn't upgrade hull and armour. */
  bare: { flies: true, buys: "guns", ...AVERAGE },
  thrifty: { flies: true, buys: "nothing", ...AVERAGE },
} satisfies Record<string, Habits>;

/** One attempt at a sector. */
export interface Flight {
  /** Counted from 1. */
  sector: number;
  minutes: number;
  /** Coins. */
  earned: number;
  spent: number;
  /** The lowest values, as shares. */
  hull: number;
  carrier: number;
  /** Duration of the boss fight, in seconds. */
  boss: number;
  gear: string;
  /** Empty if the sector was cleared. */
  lostBy: string;
  /** Whether this completed the campaign. */
  isLast: boolean;
}

/** Simulation steps between two looks at the scene. */
const LOOK = 6;
/** The bot ends a run after this time. */
const SESSION_SECONDS = 1800;
const STUCK_MINUTES = 25;

let nextRandom = Math.random;
let habits: Habits = PILOTS.decent;

export async function open(seed: number, kind: keyof typeof PILOTS, firstSector: number): Promise<void> {
  await openGame(seed);
  nextRandom = seededRandom(seed);
  habits = PILOTS[kind];
  stage.renderer.render = () => {}; // nobody is watching
  if (firstSector > 1) skipTo(firstSector);
}

/** Gives a bot that starts at a later sector the upgrades that it could have bought by then. */
function skipTo(sector: number): void {
  progress.tutorialComplete = true;
  progress.bestSector = sector;
  for (let past = 1; past < sector; past++) {
    progress.coins += 2400 + 110 * past;
    shop();
  }
}

type Place = Pick<Vector3, "x" | "z">;
const distance = (a: Place, b: Place) => Math.hypot(a.x - b.x, a.z - b.z);

/** The visible warnings of boss attacks; each kind of attack has some of these fields. */
interface Marks {
  zones?: (Place & { r: number })[];
  pools?: (Place & { r: number })[];
  from?: number;
  to?: number;
  gapAt?: number;
  gap?: number;
}

/** Whether a boss attack is about to hit this place: inside a marked circle, or in the path of a beam or wave. */
function isMarked(place: Place): boolean {
  return (services.virizaBossV2?.attacks ?? []).some((attack) => {
    const { zones = [], pools = [], from = 0, to = 0, gapAt = 0, gap = 0 } = attack as Marks;
    const { x, z } = attack.boss.mesh.position;
    const bearing = Math.atan2(place.z - z, place.x - x);
    const aside = (angle: number) => Math.abs(Math.atan2(Math.sin(bearing - angle), Math.cos(bearing - angle)));
    if (attack.kind === "beam") return aside((from + to) / 2) < Math.abs(to - from) / 2;
    if (attack.kind === "ring") return aside(gapAt) > gap / 2;
    return [...zones, ...pools].some((zone) => distance(zone, place) < zone.r + 0.4);
  });
}

function dangerAt(place: Vector3): number {
  const bodies = [...run.enemies, ...run.groundHazards];
  const isTight = bodies.some(({ mesh, radius }) => distance(mesh.position, place) < radius + 1);
  return 3 * Number(threatAt(place)) + 2 * Number(isTight) + 2 * Number(isMarked(place));
}

/** Where the bot wants to go: to loot nearby, or else near the lowest meteor. */
function chooseGoal(ship: Place): Place {
  const onDeck = [...run.coins.map(({ mesh }) => mesh.position), ...capsules];
  // Ignore loot near the edge: from there the guns don't reach the other side of the deck.
  const loot = onDeck.filter((item) => distance(item, ship) < 9 && Math.hypot(item.x, item.z) < 11);
  const [lowest] = run.obstacles.map(({ mesh }) => mesh.position).sort((a, b) => a.y - b.y);
  const [nearest] = loot.sort((a, b) => distance(a, ship) - distance(b, ship));
  return nearest ?? { x: 0.6 * (lowest?.x ?? 0), z: 0.6 * (lowest?.z ?? 0) };
}

/** Picks the direction that best avoids danger and leads to the goal. Staying is an option too. */
function chooseCourse() {
  const ship = stage.player.position;
  const goal = chooseGoal(ship);
  const courses = Array.from({ length: 13 }, (_, i) => {
    const way = new Vector3(Math.cos((i * Math.PI) / 6), 0, Math.sin((i * Math.PI) / 6)).multiplyScalar(Number(i < 12));
    const far = ship.clone().addScaledVector(way, 3);
    const danger = dangerAt(way.clone().add(ship)) + dangerAt(far);
    const cost = 3 * danger + distance(far, goal) + Math.max(0, far.length() - 12) + nextRandom();
    return { way, danger, cost };
  });
  return courses.reduce((best, course) => (course.cost < best.cost ? course : best));
}

const plans: ReturnType<typeof chooseCourse>[] = [];

function fly(): void {
  plans.push(chooseCourse());
  const plan = plans.length > habits.reaction && plans.shift();
  if (!plan) return;
  const error = () => habits.error * (nextRandom() - 0.5);
  pushStick(THUMB_STICK, plan.way.x + error(), plan.way.z + error());
  if (plan.danger > 3 && nextRandom() < 0.3) trigger("dash");
  if (run.obstacles.length < 4 || nextRandom() > 0.05) return;
  services.virizaSalvo?.launch();
  trigger("ability");
}

/** Repairs the ship and buys upgrades. Returns the coins spent. */
function shop(): number {
  const before = progress.coins;
  if (habits.buys === "nothing") return 0;
  if (run.playerHealth < 0.6 * ops.getMaxHealth()) repairFromRewardPause();
  goShopping(habits.buys === "guns");
  return before - progress.coins;
}

/** Takes random offers at the checkpoint and continues. */
function leaveCheckpoint(): void {
  const pickRandom = (offers: readonly { id: string }[]) => offers[Math.floor(nextRandom() * offers.length)]?.id ?? "";
  run.selectedRewardLootId = pickRandom(run.rewardLootChoices);
  run.selectedRouteId = pickRandom(run.nextRouteChoices);
  ops.continueRewardPause();
}

/** Continues the run, or starts a new one at the current sector, until the sector is cleared or the run is lost. */
export async function flySector(): Promise<Flight> {
  if (getRunSeconds() > SESSION_SECONDS) ops.gameOver("Enough for today.");
  topDialog()?.close();
  if (!run.gameRunning) await ops.startGame();
  const { levelIndex } = run;
  const { coins, weapon, healthLevel, armorLevel } = progress;
  const gear = `${weapon} ${getWeaponLevel(weapon)}, hull ${healthLevel}, armor ${armorLevel}`;
  const flight = {
    ...{ sector: levelIndex + 1, minutes: 0, spent: 0, hull: 1, carrier: 1, boss: 0 },
    ...{ gear, lostBy: "", isLast: false },
  };
  for (let looks = 1; run.gameRunning && run.levelIndex === levelIndex; looks++) {
    if (run.rewardPause) {
      if (isUnlocked("checkpoint")) flight.spent += shop(); // the first checkpoints have no shop yet
      leaveCheckpoint();
    }
    if (habits.flies && isCombatActive()) fly();
    advance(LOOK); // perks are chosen at random when a countdown ends
    flight.minutes += (LOOK * SIMULATION_STEP_MS) / 60_000;
    if (run.enemies.some(({ isBoss }) => isBoss)) flight.boss += (LOOK * SIMULATION_STEP_MS) / 1000;
    flight.hull = Math.min(flight.hull, run.playerHealth / ops.getMaxHealth());
    flight.carrier = Math.min(flight.carrier, run.carrierIntegrity / run.carrierMaxIntegrity);
    if (flight.minutes > STUCK_MINUTES) ops.gameOver("Stuck.");
    if (looks % 50 > 0) continue;
    ops.animate(clock.now()); // disposes of removed objects
    await new Promise((done) => setTimeout(done)); // lets the page renew its game session
  }
  if (!run.gameRunning) {
    flight.isLast = isCampaignWon(run.outcome);
    if (!flight.isLast) flight.lostBy = run.outcome?.split(". ")[0] ?? "";
    flight.spent += shop();
  }
  return { ...flight, earned: progress.coins - coins + flight.spent };
}
