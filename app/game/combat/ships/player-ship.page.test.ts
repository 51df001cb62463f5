/*
 * Checks in the running game how hulls are built, replaced by a fallback, shared between raiders
 * and tilted by a dash. fly() selects a hero and rebuilds `stage.player`; the checks then look up
 * the hull by name in the scene. The game is opened once, so the ship and the run's state carry
 * over and the order of the tests matters: the first leaves the phantom as the player's ship, and
 * the menu is checked before the last test starts a run.
 */
import { type Group, type Mesh, Vector3 } from "three";
import { beforeAll, expect, test } from "vitest";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { HEROES, type HeroId, type HeroRow } from "../../core/tables";
import type { ShipDesign } from "./design";
import { SHIPS } from "./designs";
import { createPlayer } from "./player-ship";

beforeAll(() => openGame());

/**
 * Undefined while the fallback ship is shown, despite the cast; count() needs a hull.
 */
const hull = () => stage.player.getObjectByName("hdShipModel") as Group;
const count = (name: RegExp) => hull().children.filter((part) => name.test(part.name)).length;

function fly(id: string): void {
  progress.hero = id;
  createPlayer();
}

test("each hero has its own hull with all its parts and nozzles", () => {
  const parts = HEROES.map(({ id }) => {
    fly(id);
    // The `$` applies to the engine glow alone, so hdHullBody and hdHullWings both count as parts,
    // whereas hdCanopyGlass and hdEngineFlame don't.
    return [id, count(/^hd(Hull|Trim|Fittings|EngineGlow$)/), count(/^hdEngineFlame$/)];
  });
  expect(parts).toEqual([
    ["scout", 4, 2],
    ["knight", 5, 4],
    ["spark", 5, 1],
    ["lunar", 4, 2],
    ["plasma", 4, 2],
    ["miner", 4, 2],
    ["void", 4, 2],
    ["sentinel", 3, 2],
    ["phantom", 4, 2],
  ]);
  drawFrames(1);
  // Nine ships were built in a row, but the replaced ones no longer count as live.
  expect(services.virizaHdShips?.status()).toMatchObject({ live: 1, playerShip: "phantom" });
});

test("the menu hides the ship with its flames", () => {
  drawFrames(1);
  expect([stage.player.visible, services.VirizaProjectileBatch?.stats().parts]).toEqual([false, 0]);
});

test("if a hull can't be baked, the fallback ship is shown until the model file has loaded", async () => {
  const heroes = HEROES as HeroRow[];
  const designs = SHIPS as Record<string, ShipDesign>;
  heroes.push({ ...(heroes[0] as HeroRow), id: "wreck" as HeroId });
  designs.wreck = {
    ...(designs.scout as ShipDesign),
    parts: [["lathe", [], "white"]] as unknown as ShipDesign["parts"],
  };
  fly("wreck");
  expect(hull()).toBeUndefined();
  expect(stage.player.getObjectByName("classicShip")?.children.length).toBeGreaterThan(5);
  expect(services.virizaHdShips?.upgradePlayer()).toBe(false);
  expect(services.virizaHdShips?.createHostile("wreck", 1)).toBeNull();
  // A teammate is never left without a ship here: the scout's hull stands in.
  expect(services.virizaHdShips?.createRemote("wreck")?.getObjectByName("hdShipModel")).toBeDefined();

  // The test doesn't call upgradePlayer() again; the game itself swaps the hull in after loading.
  // The model has six parts, unlike the four of the baked scout.
  await expect.poll(() => services.virizaHdShips?.status().playerShip).toBe("wreck");
  expect([count(/^hd(Hull|Trim|Fittings|EngineGlow$)/), count(/^hdEngineFlame$/)]).toEqual([6, 2]);
  expect(services.virizaHdShips?.createHostile("wreck", 1)).not.toBeNull();
  // Both tables are shared with the rest of the game, so the extra hero must go.
  heroes.pop();
  delete designs.wreck;
});

test("raiders share geometry by hull, and materials by colour", () => {
  const raider = (id: string, accent: number) =>
    services.virizaHdShips?.createHostile(id, 1.3, accent)?.children as Mesh[];
  const [body, twin, blue, other] = [raider("void", 1), raider("void", 1), raider("void", 2), raider("miner", 1)].map(
    ([hullMesh]) => hullMesh as Mesh,
  ) as [Mesh, Mesh, Mesh, Mesh];
  expect([twin.geometry === body.geometry, twin.material === body.material]).toEqual([true, true]);
  expect([blue.geometry === body.geometry, blue.material === body.material]).toEqual([true, false]);
  // The material depends on the accent alone: a void and a miner with accent 1 share it.
  expect([other.geometry === body.geometry, other.material === body.material]).toEqual([false, true]);
});

test("a dash rolls the hull, but not the ship's group", () => {
  fly("scout");
  ops.startGame();
  run.playerVelocity.set(0.2, 0, 0);
  const heading = stage.player.rotation.y;
  expect(ops.tryDash(clock.now(), new Vector3(0.2, 0, 0))).toBe(true);
  advance(3);
  drawFrames(1);
  expect(hull().rotation.z).toBeLessThan(-0.3);
  // The group keeps its heading and takes on no pitch or roll. The slice drops the rotation order,
  // the fourth entry of the array.
  expect(stage.player.rotation.toArray().slice(0, 3)).toEqual([0, heading, 0]);
  advance(60);
  drawFrames(1);
  expect(Math.abs(hull().rotation.z)).toBeLessThan(0.2);
});
