/** Meteors of every class and kind in a running game. */

import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from "vitest";
import { startRun, stopSpawning } from "../../../../test/fight";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { emit } from "../../core/moments";
import { ops } from "../../core/operations";
import { visibleShipPosition } from "../../core/scene/space";
import { services } from "../../core/services";
import { getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { VirizaRecord, VirizaVisual } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { clearRunObjects } from "../../progression/run/clear-field";
import { findTargetFromMouseEvent } from "../threats/target-under-pointer";
import { rings } from "./landing-rings";
import { stepMeteorKinds } from "./meteor-kinds/kinds";
import type { KindId } from "./meteor-kinds/kinds.data";
import type { Shielded } from "./meteor-kinds/shielded";

beforeAll(async () => {
  await openGame();
  // Until the HD rocks are ready, new meteors get the plain look without a skin, and the test of
  // the four rock batches would have nothing to count.
  await vi.waitFor(
    () => expect(services.virizaHdVirizasV48?.()).toMatchObject({ ready: true, texturesLoaded: 13 }),
    60_000,
  );
});

beforeEach(() => {
  startRun();
  // A danger event could change the meteors in the middle of a test, as gravityShear does with
  // their drift.
  run.nextDangerEventAt = Number.POSITIVE_INFINITY;
});

/**
 * Throws if the spawn returned nothing, so a test stops here and not later on an undefined meteor.
 */
function place(meteor: VirizaRecord | undefined, x = 9, y = 8, z = 0): VirizaRecord {
  if (!meteor) throw new Error("No meteor came.");
  meteor.mesh.position.set(x, y, z);
  return meteor;
}

function meteorOf(type = ""): VirizaRecord {
  const meteor = place(ops.spawnObstacle(clock.now()));
  if (type) ops.assignSpecialVirizaType(meteor, type);
  return meteor;
}

const kind = (id: KindId) => place(services.virizaTypesV2?.spawn(id));

it("draws all solid rocks in four draw calls, and none after the run", () => {
  stopSpawning();
  for (let i = 0; i < 14; i++) meteorOf();
  drawFrames(2);
  const draws = () =>
    stage.scene.children.filter(({ name }) => name === "burning rocks") as unknown as { count: number }[];
  // Each batch's count is its number of rocks, so the sum covers all skins, however the random
  // choice spread them.
  const drawn = () => draws().reduce((sum, { count }) => sum + count, 0);
  expect([draws().length, drawn()]).toEqual([4, 14]);
  ops.destroyViriza(run.obstacles[0] as VirizaRecord, true);
  // The batches are filled when a frame is drawn, so the destroyed rock only leaves the count
  // after this.
  drawFrames(1);
  expect(drawn()).toBe(13);
  expect(services.virizaHdVirizasV48?.().particles).toBeGreaterThan(20);
  clearRunObjects();
  drawFrames(1);
  expect(drawn()).toBe(4); // an invisible one per skin
  expect(services.virizaHdVirizasV48?.()).toMatchObject({ live: 0, particles: 0 });
});

it("lets the ship shine through a rock in front of it, but not through one beside or below it", () => {
  stopSpawning();
  const meteor = meteorOf();
  drawFrames(2);
  const opacityAt = (towardCamera: number, aside: number) => {
    // 0 is the ship and 1 the camera, so 0.3 lies in front of the ship and -0.1 behind it.
    // lerpVectors returns the position itself, so adding to x moves the meteor sideways.
    meteor.mesh.position.lerpVectors(visibleShipPosition(), stage.camera.position, towardCamera).x += aside;
    drawFrames(1);
    return (meteor.mesh.userData.virizaVisual as VirizaVisual).opacity;
  };
  expect(opacityAt(0.3, 0)).toBeLessThan(0.3);
  expect([opacityAt(0.3, 5), opacityAt(-0.1, 0)]).toEqual([1, 1]);
});

describe("a class", () => {
  // The coin test raises the quality for each meteor and leaves it high.
  afterEach(() => {
    progress.graphicsQuality = "low";
  });

  it.each([
    ["", 0],
    ["iron", 2],
    ["crystal", 2],
    ["gold", 24],
    ["radioactive", 4],
    ["comet", 2],
  ])("%s pays %i extra coins when it is shot down, and nothing when it lands", (type, bonus) => {
    const worth = (isShotDown: boolean) => {
      ops.clearDangerObjects();
      // A streak left from an earlier kill could change the payout.
      run.comboStreak = 0;
      progress.graphicsQuality = "high"; // low quality doesn't have room for all coins
      const before = run.runCoins;
      const meteor = meteorOf(type);
      if (isShotDown) ops.destroyViriza(meteor, true);
      else ops.detonateVirizaOnPlatform(meteor);
      return run.runCoins - before;
    };
    // A plain meteor therefore pays 2 and a gold one 26.
    expect(worth(true)).toBe(2 + bonus); // the first ship's coins count twice
    expect(worth(false)).toBe(0);
  });

  it("crystal breaks into two shards that don't count for the wave and don't break again", () => {
    ops.destroyViriza(meteorOf("crystal"), true);
    expect(run.obstacles.map((piece) => piece.specialVirizaType)).toEqual(["crystalShard", "crystalShard"]);
    // Read after the crystal's own kill, so that only the shards could still change it.
    const { waveVirizaAirKills: kills } = run;
    // The loop keeps walking the array it started with. It reaches both shards only because
    // destroyViriza replaces the list and doesn't shorten it in place.
    for (const shard of run.obstacles) ops.destroyViriza(shard, true);
    expect([run.obstacles.length, run.waveVirizaAirKills]).toEqual([0, kills]);
  });
});

describe("a kind", () => {
  it("shielded loses one layer per hit of any strength, and health only after the last one", () => {
    const meteor = kind("shielded");
    const { health } = meteor;
    const hit = (damage: number) => ops.applyCombatDamage(meteor, damage, 0, false).damage;
    // Two layers absorb the first two hits, whether 1e6 or 0.1, and the third gets through with
    // its full damage of 1.
    expect([hit(1e6), hit(0.1), hit(1)]).toEqual([0, 0, 1]);
    expect((meteor.__mt as Shielded).shield).toBe(0);
    // Still unchanged after the third hit, because applyCombatDamage only reports the damage and
    // leaves subtracting it to its caller.
    expect(meteor.health).toBe(health);
  });

  it("rammer stops above the deck for 950 ms, then charges", () => {
    stopSpawning();
    // A height of 4 is already under the stopping height, so the first step locks it.
    const meteor = place(kind("rammer"), 9, 4);
    advance(1);
    const { y } = meteor.mesh.position;
    // 56 steps of a sixtieth of a second are about 933 ms, just short of the lock's 950. The three
    // steps further down bring it to about 983.
    advance(56);
    expect([meteor.__mt?.phase, meteor.mesh.position.y]).toEqual(["lock", y]);
    drawFrames(1);
    // The speed is 0 during the lock, so a division by it would show up here as Infinity or NaN.
    expect(rings.numbers.every(Number.isFinite)).toBe(true);
    advance(3);
    expect(meteor.__mt?.phase).toBe("charge");
    expect(meteor.speed).toBeGreaterThanOrEqual(0.16);
    advance(60);
    expect(run.obstacles).not.toContain(meteor);
  });

  it.each([
    ["high above the deck breaks into three fast fragments", 8, 3],
    ["just above the deck doesn't break", 1, 0],
  ])("cluster shot down %s", (_when, height, pieces) => {
    const meteor = place(kind("cluster"), 9, height);
    const { speed } = meteor;
    ops.destroyViriza(meteor, true);
    expect(run.obstacles.map((piece) => piece.specialVirizaType)).toEqual(Array(pieces).fill("clusterShard"));
    // Without fragments this loop checks nothing, and the empty list above is the whole test for
    // that row.
    for (const piece of run.obstacles) expect(piece.speed).toBeGreaterThan(speed);
  });

  it("magnetic deflects shots only while its field is on, and never a charged one", () => {
    const meteor = kind("magnetic");
    const fly = (railCharged = 0) => {
      const shot = ops.spawnProjectile(meteor, getWeapon(), {}, 0);
      shot.railCharged = railCharged;
      shot.mesh.position.copy(meteor.mesh.position).x -= 1.5;
      ops.updateProjectileHoming(shot);
      // A deflected shot has the meteor among its hit targets, as if it had already struck it.
      return shot.hitTargets.has(meteor);
    };
    const until = (priority: number) => {
      // The priority tells whether the field is on: -320 with it, 120 without. The loop has no
      // limit, so a priority that never comes would hang the test.
      while (services.__virizaTypePriority?.(meteor) !== priority) clock.skip(50);
    };
    until(-320);
    expect([fly(), fly(0.5)]).toEqual([true, false]);
    until(120);
    expect(fly()).toBe(false);
  });

  it("magnetic lets clicks through its field to the meteor behind", () => {
    kind("magnetic");
    const behind = place(meteorOf(), 10.9, 8, -0.5);
    drawFrames(1);
    // project overwrites the vector it is called on, so it works on a clone to leave the meteor in
    // place.
    const { x, y } = behind.mesh.position.clone().project(stage.camera);
    const { left, top, width, height } = stage.canvas.getBoundingClientRect();
    // Projected coordinates run from -1 to 1 with y pointing up, while the page counts down from
    // the top. A point at 0, 0 lands in the middle of the canvas.
    const at = { clientX: left + ((1 + x) / 2) * width, clientY: top + ((1 - y) / 2) * height };
    expect(findTargetFromMouseEvent(new MouseEvent("click", at)) === behind).toBe(true);
  });

  it("mender heals the first four damaged meteors in the list, never itself", () => {
    // They stand at x = 6 to 8, so the fifth is the closest to the mender and still goes unhealed:
    // the order in the list decides, not the distance.
    const hurt = Array.from({ length: 5 }, (_, i) => place(meteorOf(), 6 + i * 0.5));
    const mender = place(kind("mender"), 8, 9);
    for (const meteor of [...hurt, mender]) Object.assign(meteor, { health: 1, maxHealth: 20, speed: 0 });
    for (let i = 0; i < 145; i++) {
      // 145 steps make about 2417 ms. Only the kinds are stepped, so no meteor falls or lands
      // meanwhile.
      clock.skip(1000 / 60);
      stepMeteorKinds();
    }
    expect([...hurt, mender].map(({ health }) => health)).toEqual([3.4, 3.4, 3.4, 3.4, 1, 1]);
  });

  it("spawns by sector, and is explained until the player has read it, then named once per run", () => {
    const service = services.virizaTypesV2;
    expect([1, 2, 3, 8].map((sector) => service?.unlocked(sector).length)).toEqual([0, 1, 2, 5]);
    // The chance stops growing at 0.20, which sector 13 already shows.
    expect([1, 2, 12, 13, 40].map((sector) => service?.chanceFor(sector).toFixed(2))).toEqual([
      "0.00",
      "0.07",
      "0.19",
      "0.20",
      "0.20",
    ]);
    const banners = vi.spyOn(ops, "showBanner");
    // Passes the steps as one long frame: 30 stand for half a second, 300 for five seconds.
    const readFor = (steps: number) => emit("frame", clock.now(), steps);
    kind("cluster");
    kind("cluster");
    readFor(30);
    // Half a second was too short to count as read, so the next cluster is explained again.
    ops.endBanner("mtIntro");
    kind("cluster");
    readFor(300);
    kind("cluster");
    // A new run names the kind once more, now as "Incoming", and the second cluster after it adds
    // no banner.
    ops.startGame({ sector: 1 });
    kind("cluster");
    kind("cluster");
    // Other banners go through the same operation, so only those with this id count.
    const kickers = banners.mock.calls.filter(([{ id }]) => id === "mtIntro").map(([{ kicker }]) => kicker);
    expect(kickers).toEqual(["New meteor", "New meteor", "Incoming"]);
    banners.mockRestore();
  });
});
