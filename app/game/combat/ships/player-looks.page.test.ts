/** The look of the player's ship: turret, paint, upgrades, dash effects and breakup. */
import { type Group, type Mesh, type MeshStandardMaterial, Vector3 } from "three";
import { beforeAll, beforeEach, expect, test } from "vitest";
import { drawFrames, openGame } from "../../../../test/open-game";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { HEROES, WEAPONS } from "../../core/tables";
import { closeMenu } from "../../progression/run/menu-pause";
import { startBreak } from "../../progression/run/wave-break";
import { paint } from "./materials";
import { createPlayer } from "./player-ship";
import { paintShipPart } from "./ship-colours";
import type { Turret } from "./turret-model";

beforeAll(() => openGame());
// Progress outlives a test, so what the tests here change is put back before the new run starts.
// The cosmetic and the graphics quality aren't among it: a test that sets one of them has to reset
// it itself.
beforeEach(() => {
  Object.assign(progress, { hero: "scout", weapon: "pulse", weaponLevels: {}, shipSkills: {}, tutorialComplete: true });
  delete progress.shipColors;
  ops.startGame({ sector: 1 });
});

/**
 * Looked up again on each call, because an upgrade or a rebuilt ship can replace the turret.
 */
const gun = () => services.VirizaTurret?.turret?.userData.turret as Turret;
const hull = () => stage.player.getObjectByName("hdShipModel") as Group;

test("a gun upgraded to level 10 gets a larger turret at once, and its barrels fire in turn", () => {
  progress.weaponLevels = { pulse: 9 };
  drawFrames(1);
  // Level 9 is still tier 0; level 10 is tier 1, which is drawn 1.1 times as large. A single frame
  // is enough for the change, without a call of createPlayer().
  expect([gun().tier, services.VirizaTurret?.turret?.scale.x]).toEqual([0, 1.55]);
  progress.weaponLevels = { pulse: 10 };
  drawFrames(1);
  expect([gun().tier, services.VirizaTurret?.turret?.scale.x]).toEqual([1, 1.55 * 1.1]);

  // Three shots on a gun with two barrels: the third leaves from the same mouth as the first. The
  // clones keep each position apart from later calls.
  const mouths = [0, 1, 2].map(() => services.VirizaTurret?.nextMuzzle()?.clone() as Vector3);
  expect(mouths[0]?.distanceTo(mouths[2] as Vector3)).toBeCloseTo(0);
  expect(mouths[0]?.distanceTo(mouths[1] as Vector3)).toBeGreaterThan(0.1);
});

test("the turret aims at its target, recoils and returns to rest", () => {
  ops.gameOver(""); // nothing else to aim at
  drawFrames(60);
  const { x, y, z } = stage.player.position;
  Object.assign(services.__virizaAim ?? {}, { x: x + 5, y, z, at: clock.now() });
  // Two kicks would add up to 1.1, but recoil is capped at 1.
  services.VirizaTurret?.kick(0.55);
  services.VirizaTurret?.kick(0.55);
  expect(gun().recoil).toBe(1);
  drawFrames(2);
  expect(gun().barrel.position.z).toBeLessThan(-0.04);
  drawFrames(28);
  // The head's local z axis in world space, that is, the direction in which the gun points. The
  // target lies towards positive x, so x must be close to 1.
  const ahead = gun()
    .head.localToWorld(new Vector3(0, 0, 1))
    .sub(gun().head.getWorldPosition(new Vector3()));
  expect(ahead.normalize().x).toBeGreaterThan(0.95);
  expect(gun().barrel.position.z).toBeCloseTo(0);
  // The aim's time isn't renewed, so by now the target has lapsed and the head has turned back.
  drawFrames(60);
  expect(Math.abs(gun().head.rotation.y)).toBeLessThan(0.05);
});

test("paint shows at once, affects only its role, and the default paint restores the hull's own colours", () => {
  const colorOf = (role: string) => {
    const part = hull().children.find((child) => child.userData.shipColorPart === role) as Mesh;
    // recolor() writes the tone into `emissive` for plating and lamps alike, while a lamp's
    // `color` stays black. Only `emissive` can therefore be compared for the trail too.
    return (part.material as MeshStandardMaterial).emissive.getHex();
  };
  const [frame, wings, trail] = ["frame", "wings", "trail"].map(colorOf);
  // The short form #4af is refused and changes nothing; the six-digit form is accepted and saved
  // in lower case.
  expect([paintShipPart("wings", "#4af"), paintShipPart("wings", "#FF7A1A")]).toEqual([false, true]);
  expect(["frame", "wings", "trail"].map(colorOf)).toEqual([frame, paint(0xff7a1a).getHex(), trail]);
  expect(progress.shipColors?.wings).toBe("#ff7a1a");
  // This value stands for the default paint: the wings get back the hull's own colour instead of
  // this one.
  paintShipPart("wings", "#49f5ff");
  expect(colorOf("wings")).toBe(wings);
});

test.each([
  ["default", []],
  ["ruby", ["", "", "dvUpgradeBody"]], // two flares
  ["aqua", ["", "engineLookRing"]],
  ["gold", ["dvUpgradeBody"]],
])("the engine look %s adds its parts to the hull", (id, parts) => {
  Object.assign(progress, { cosmetic: id, shipSkills: {} });
  createPlayer();
  drawFrames(1);
  // Reset before the checks, so that a failure doesn't carry this look into the next test.
  progress.cosmetic = "default";
  const added = hull().getObjectByName("dvUpgradeParts")?.children ?? [];
  // Sorted, so the order of the parts doesn't matter; parts without a name come first.
  expect(added.map(({ name }) => name).sort()).toEqual(parts);
});

test("owned upgrades are visible on the hull, and a new purchase appears in flight", () => {
  const shownUpgrades = () => hull().getObjectByName("dvUpgradeParts")?.userData.sig;
  drawFrames(1);
  expect(shownUpgrades()).toBe("");
  // The mastery belongs to another hero's ship, so it must not show on the scout. The signature
  // lists the skills in alphabetical order, not in that of purchase.
  progress.shipSkills = { scout: ["reactor", "carrier"], void: ["mastery"] };
  drawFrames(1);
  expect(shownUpgrades()).toBe("carrier,reactor");
  // The new set of parts replaces the old one instead of being added to it.
  expect(hull().children.filter((child) => child.userData.dvUpgrades)).toHaveLength(1);
});

test("a dash leaves afterimages and contrails, which disappear when the run ends", () => {
  ops.setGraphicsQuality("medium");
  const seen = () => {
    const { ghosts, contrailPts } = services.virizaShipFx?.debug() ?? { ghosts: 0, contrailPts: 0 };
    return [ghosts > 1, contrailPts > 5];
  };
  drawFrames(2);
  expect(seen()).toEqual([false, false]);
  ops.tryDash(clock.now(), new Vector3(0.2, 0, 0));
  drawFrames(9);
  expect(seen()).toEqual([true, true]);
  startBreak("wave");
  drawFrames(40);
  expect(seen()).toEqual([false, false]);
  // Ends the break's pause, so that the second dash can take place within the same run.
  run.wavePauseUntil = 0;
  ops.tryDash(clock.now(), new Vector3(0.2, 0, 0));
  drawFrames(9);
  expect(seen()).toEqual([true, true]);
  ops.gameOver("");
  drawFrames(1);
  expect(seen()).toEqual([false, false]);
  // The quality isn't reset by beforeEach, so it would otherwise stay at medium for the tests
  // below.
  ops.setGraphicsQuality("low");
});

test.each([
  ["when the hull fails, the menu waits until the ship has broken apart", { playerHealth: 0 }, false],
  ["when the carrier is lost too, it opens at once", { playerHealth: 0, carrierIntegrity: 0 }, true],
])("%s; the next run starts with a new ship", (_, losses, isOpenAtOnce) => {
  closeMenu();
  Object.assign(run, losses);
  expect(ops.gameOver("")).toBe(true);
  const seen = () => [run.menuOpen, stage.player.visible, services.virizaShipFx?.menuDelay()];
  expect(seen()).toEqual([isOpenAtOnce, isOpenAtOnce, isOpenAtOnce ? 0 : 1250]);
  // At 60 frames per second, 1250 ms are 75 frames: the menu is still closed after 74 and open
  // after 76.
  drawFrames(74);
  expect(run.menuOpen).toBe(isOpenAtOnce);
  drawFrames(2);
  expect([run.menuOpen, services.virizaShipFx?.menuDelay()]).toEqual([true, 0]);
  ops.startGame({ sector: 1 });
  expect(stage.player.visible).toBe(true);
});

test("rebuilding the ship doesn't leak GPU resources", () => {
  const left = () => {
    const { memory, programs } = stage.renderer.info;
    return [memory.geometries, memory.textures, programs?.length];
  };
  const change = () => {
    for (const [i, { id }] of [...HEROES, ...HEROES].entries()) {
      progress.shipSkills = { [id]: ["reactor", "autocast", "survival", "carrier", "mastery"] };
      progress.weapon = WEAPONS[i % WEAPONS.length]?.id ?? "pulse";
      progress.hero = id;
      createPlayer();
      // three.js counts geometries, textures and programs once they are drawn, so each ship has to
      // be rendered before the next replaces it.
      drawFrames(2);
    }
    return left();
  };
  ops.gameOver("");
  // The first round fills the caches that are kept on purpose, such as hull templates and the
  // panel texture. The two rounds compared afterwards end with the same hero and weapon, so any
  // difference between them is a leak.
  change();
  expect(change()).toEqual(change());
});
