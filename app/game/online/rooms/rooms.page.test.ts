/*
 * Plays the opened game in a browser against a running online service, and checks roles, fleet
 * support, rooms, the weekly boss, the chat and the fallback ships. All tests share one game,
 * which `beforeAll` opens, and each begins with a fresh run. Rooms and connections carry over from
 * test to test: the last one brings a teammate into the room that an earlier one created, so the
 * order matters. Game time is moved by hand with `clock.skip` and `advance`, while the service's
 * answers are awaited with `soon`.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { advance, openGame } from "../../../../test/open-game";
import { askService } from "../../core/browser/ask-service";
import { socketAddress } from "../../core/browser/service-address";
import { clock } from "../../core/loop/clock";
import { ops, wrap } from "../../core/operations";
import { services } from "../../core/services";
import { getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { EnemyRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { startGameFromMenu } from "../../progression/run/start-run";
import { updateOpenParts } from "../../ui/hud/open-parts";
import { joinOptions } from "../coop/joining";
import { wantedRoom } from "./online-client";
import { roomState } from "./room-state";

/**
 * Both services are looked up at each call. The cast only satisfies the type checker and wouldn't
 * notice a missing service.
 */
const client = () => services.virizaOnlineCoopV48 as NonNullable<typeof services.virizaOnlineCoopV48>;
const weekly = () => services.virizaWeeklyOperationV57 as NonNullable<typeof services.virizaWeeklyOperationV57>;

/**
 * While this is true, the wrapped `applyCombatDamage` throws. A test that sets it has to reset it,
 * or hits in later tests fail too.
 */
let isHitFailing = false;

/** The service answers within moments, but a busy machine needs longer. */
const soon = (holds: () => void) => vi.waitFor(holds, 60_000);

beforeAll(async () => {
  wrap("applyCombatDamage", "online-panel", (next) => (...hit) => {
    if (isHitFailing) throw new Error("hit failed");
    return next(...hit);
  });
  await openGame();
  progress.tutorialComplete = true; // the training is not shared
  await soon(() => expect(client().isOpen()).toBe(true));
});

beforeEach(() => {
  // The baseline for the role factors: the test reads each value as a vanguard before it changes
  // the role.
  progress.shipRole = "vanguard";
  ops.startGame();
  clock.skip(60_000); // the last test's effects are over
});

/** Apply a hit or a repair of 1000 points and return its effect. */
function damageShip(): number {
  // No grace time lets a second hit in the same test count, no armour lets it reach the hull, and
  // the huge health keeps the ship alive.
  Object.assign(run, { playerHitGraceUntil: 0, playerHealth: 1e6, playerArmor: 0 });
  ops.applyPlayerDamage(1000);
  return 1e6 - run.playerHealth;
}
function repairCarrier(): number {
  // Starting at 0 with a huge maximum, the result is the repair itself and isn't cut off.
  Object.assign(run, { carrierIntegrity: 0, carrierMaxIntegrity: 1e6 });
  ops.repairCarrierIntegrity(1000, false);
  return run.carrierIntegrity;
}

test.each([
  ["artillery", "damage", () => getWeapon().damage, 1.2 / 1.06],
  ["guardian", "armour", () => ops.getMaxArmor(), 1.24],
  ["guardian", "repairs of the carrier", repairCarrier, 1.18],
  ["guardian", "hits on the ship", damageShip, 0.84],
  ["engineer", "hull", () => ops.getMaxHealth(), 1.1],
])("the factor of an %s on %s acts once", (role, _, value, factor) => {
  const before = value();
  progress.shipRole = role;
  // The tolerance is 0.05. A factor of 1.1 that acts twice would give 1.1 here, and one that
  // doesn't act 0.91, so both fail.
  expect(value() / before / factor).toBeCloseTo(1, 1);
});

test("a fleet shield takes 28 % of a hit for 15 seconds at most", () => {
  const plain = damageShip();
  // Asks for more than is granted: half the damage for 60 seconds. A hit that costs 1000 without
  // the shield has to cost 720 with it.
  services.virizaFleetSupportV53?.activate({ effect: { id: "shield", damageReduction: 0.5, durationMs: 60_000 } });
  expect(damageShip() / plain).toBeCloseTo(0.72);
  clock.skip(15_000);
  expect(damageShip()).toBe(plain);
});

test("of two damage boosts the stronger one counts, up to its limits", () => {
  const { damage } = getWeapon();
  const call = (damageMultiplier: number, durationMs: number) => {
    services.virizaFleetSupportV53?.activate({ effect: { id: "fire", damageMultiplier, durationMs } });
    return getWeapon().damage / damage;
  };
  expect(call(1.3, 5000)).toBeCloseTo(1.3, 1);
  // The weaker call neither replaces the stronger boost nor adds to it. The skip of ten seconds
  // then outlasts both.
  expect(call(1.2, 10_000)).toBeCloseTo(1.3, 1);
  clock.skip(10_000);
  expect(call(1.2, 5000)).toBeCloseTo(1.2, 1);
  // The factor 9 is held to 1.35 and the 60 seconds to 15, so after the next skip the damage is
  // exactly the plain one again.
  expect(call(9, 60_000)).toBeCloseTo(1.35, 1);
  clock.skip(15_000);
  expect(getWeapon().damage).toBe(damage);
  expect(services.virizaFleetSupportV53?.activate({ effect: {} })).toBe(false);
});

test("messages about the run are held back until the room has confirmed it", async () => {
  // Ends the run from `beforeEach`, so that the room is joined without one.
  ops.gameOver();
  client().connect(true);
  await soon(() => expect(client().getRoom()).toMatch(/^[A-Z0-9]{6}$/));
  expect(client().send({ type: "support" })).toBe(false);
  ops.startGame();
  // The run has started, but `reportRun` has cleared the confirmation. Sending works only after a
  // room state lists this pilot as ready.
  expect(client().send({ type: "support" })).toBe(false);
  await soon(() => expect(client().send({ type: "support" })).toBe(true));
  advance(10);
  ops.gameOver();
  expect(client().send({ type: "support" })).toBe(false);
});

test("a score race doesn't swallow a run that began before it", async () => {
  // An empty code asks for a new room. The run from `beforeEach` began before it, so `launchRoom`
  // differs from its code and the run counts as flown alone.
  wantedRoom.code = "";
  joinOptions.mode = "race";
  client().connect(true);
  const shown = (state: object) =>
    soon(() => {
      // Frames have to pass between the checks, because `correctRoom` runs on them, and it is what
      // reports an older run.
      advance(60);
      expect(roomState).toMatchObject({ mode: "race", players: [state] });
    });
  await shown({ ready: false, alone: true });
  ops.startGame();
  await shown({ ready: true });
  // `wantedRoom.code` still holds the room's code, so the pilot returns to the room in which this
  // run was launched.
  client().connect(true); // who comes back into the room is still in the race
  await shown({ ready: true });
  joinOptions.mode = "coop";
});

test("the weekly boss is only destroyed by the shared hull, even if a hit fails", async () => {
  wantedRoom.code = "";
  wantedRoom.isWeekly = true;
  client().connect(true);
  await soon(() => expect(weekly().active()).toBe(true));
  const boss = ops.spawnEnemyShip(clock.now(), true) as EnemyRecord;
  const { maxHealth } = boss;
  // Far more damage than the boss has health. It must survive, since only the hull reported by the
  // room may destroy it.
  ops.damageEnemy(boss, 1e6, 0xffffff);
  expect(run.enemies).toContain(boss);
  isHitFailing = true;
  expect(() => ops.damageEnemy(boss, 1e6, 0xffffff)).toThrow("hit failed");
  isHitFailing = false;
  // A hit that throws midway must leave the maximum health untouched and the health within half a
  // percent of full.
  expect(boss.maxHealth).toBe(maxHealth);
  expect(boss.health / maxHealth).toBeCloseTo(1, 2);

  const setHull = (bossHealth: number) =>
    weekly().update({ difficulty: "weekly", operation: { boss: "", bossHealth, bossMaxHealth: 8000 } });
  // Half of the shared hull, 4000 of 8000, becomes half of the boss's own health, whatever its
  // maximum is.
  setHull(4000);
  expect(boss.health).toBe(maxHealth / 2);
  const { bossesDestroyed } = run;
  setHull(0);
  // The room may report an empty hull repeatedly; the boss must still count as destroyed only
  // once.
  setHull(0);
  expect(run.enemies).not.toContain(boss);
  expect(run.bossesDestroyed).toBe(bossesDestroyed + 1);

  const operation = { boss: "Cargo Leviathan", bossHealth: 8000, bossMaxHealth: 8000 };
  weekly().update({ difficulty: "weekly", operation });
  // `levelIndex` counts from 0, so these are the indexes 50, 4 and 0. The operation's boss has to
  // appear in each.
  for (const sector of [51, 5, 1]) {
    run.levelIndex = sector - 1;
    expect(ops.spawnEnemyShip(clock.now(), true)?.bossProfile?.name).toBe(operation.boss);
  }
});

test("a new chat line only starts to fade when the radio no longer hides it", async () => {
  const radio = document.getElementById("dvRadio") as HTMLElement;
  const line = document.getElementById("virizaGlobalChatPreview") as HTMLElement;
  // The open parts are updated before the HUD, so the animation is read after the radio's new
  // state has been taken in.
  const fading = () => {
    updateOpenParts();
    ops.updateHud();
    return line.getAnimations()[0]?.playState;
  };
  client().send({ type: "chat", text: "Hello" });
  await soon(() => expect(line.textContent).toContain("Hello"));
  radio.hidden = false;
  expect(fading()).toBe("paused");
  radio.hidden = true;
  expect(fading()).toBe("running");
});

test("the chat has the focus as soon as it opens in flight, and after Escape the keys control the ship again", async () => {
  const element = <E extends HTMLElement>(id: string) => document.getElementById(id) as E;
  advance(1);
  element("virizaGlobalChatToggle").click();
  const input = element<HTMLInputElement>("virizaGlobalChatInput");
  expect(document.activeElement).toBe(input);
  // The first four keys are typed into the chat. Escape closes it without opening the menu, and
  // the last two must not end up in the text.
  await userEvent.keyboard("wasd{Escape}wd");
  expect([input.value, input.checkVisibility(), run.menuOpen]).toEqual(["wasd", false, false]);
  expect(document.activeElement).not.toBe(input);

  element("virizaGlobalChatToggle").click();
  await userEvent.keyboard("{Enter}");
  expect([input.value, input.checkVisibility()]).toEqual(["", false]); // sent
  element("virizaGlobalChatToggle").click();
  // Escape has to close the chat even when the input has lost the focus.
  input.blur();
  await userEvent.keyboard("{Escape}");
  expect([input.checkVisibility(), run.menuOpen]).toEqual([false, false]);

  ops.openMenu();
  ops.openMenuPage("online");
  input.focus();
  await userEvent.keyboard("{Escape}");
  expect(document.activeElement?.id).toBe("virizaGlobalChatMessages");
  startGameFromMenu();
});

/** Another pilot in the room. */
async function joinTeammate(room: string): Promise<WebSocket> {
  const { token } = await askService<{ token: string }>("/api/auth/guest", { method: "POST", body: {} });
  const mate = new WebSocket(socketAddress());
  // A WebSocket throws if `send` is called while it is still connecting.
  await new Promise((open) => mate.addEventListener("open", open));
  mate.send(JSON.stringify({ type: "chat-connect", accountToken: token }));
  mate.send(JSON.stringify({ type: "join", room }));
  return mate;
}

test("the fallback ships appear where the room reports them and disappear with their pilots", async () => {
  // The plain ships are drawn only without both of these services. They aren't put back, so this
  // test has to stay the last one.
  services.virizaCoopV2 = undefined;
  services.virizaHdShips = undefined;
  const ships = () => stage.scene.children.filter(({ scale }) => scale.x === 1.35).map(({ position }) => position.y);
  expect(ships()).toEqual([]);
  const mate = await joinTeammate(client().getRoom());
  // The tolerance of 0.05 lets a ship pass that is still gliding up: for a reported height of 0,
  // the first step already reaches 0.036.
  await soon(() => expect(ships()).toEqual([expect.closeTo(0.08, 1)]));
  mate.close();
  await soon(() => expect(ships()).toEqual([]));
});
