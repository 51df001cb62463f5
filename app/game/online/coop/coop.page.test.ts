/** A real game with its service. The teammate is only a socket, which sends what a test tells it to. */
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { ensureShipAbilityState } from "../../combat/abilities/auto-cast-boost";
import { domeTimeLeft } from "../../combat/carrier/emergency-dome";
import { capsules, dropCapsule } from "../../combat/threats/power-ups/capsules";
import { topDialog } from "../../core/browser/dialogs";
import { serviceRoot, socketAddress } from "../../core/browser/service-address";
import { clock } from "../../core/loop/clock";
import type { MessageOf, PageMessage, ServiceMessage, WorldEvent } from "../../core/online-messages";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LEVELS } from "../../core/tables";
import { startNextLevel } from "../../progression/run/sector";
import { startGameFromMenu } from "../../progression/run/start-run";
import { NO_ROOM } from "../rooms/room-state";
import { forgetInvite, hasInvite, inviteToLastRoom, rememberRoom } from "./invite";
import { showSummary } from "./squad-report";

/** The service has a default for every missing field. */
type PartialMessage = {
  /**
   * Mapping over `type` and then indexing keeps this a union, so `type` stays required and decides
   * which other fields fit. A plain `Partial` of the union would make `type` optional as well.
   */
  [Type in PageMessage["type"]]: { type: Type } & Partial<MessageOf<PageMessage, Type>>;
}[PageMessage["type"]];

/** Another pilot in the same room. */
class Teammate {
  id = "";
  name = "";
  isSilent = false;
  /**
   * Empty until `join` has claimed a session. `launch` spreads it into each "ready" message, so it
   * has to be filled before the first launch.
   */
  #lease = {};
  readonly received: ServiceMessage[] = [];
  readonly #socket = new WebSocket(socketAddress());

  /**
   * Signs in as a new guest, claims a session, enters the room that the game is in and reports
   * ready at once. It needs a running test, because `onTestFinished` works only there, and a game
   * that is already in a room.
   */
  static async join(): Promise<Teammate> {
    const ask = async (path: string, body: object, token = "") => {
      // Without a token the spread adds nothing, so the guest sign-in goes out with no
      // authorization header.
      const headers = { "content-type": "application/json", ...(token && { authorization: `Bearer ${token}` }) };
      return (
        await fetch(`${serviceRoot()}/api/${path}`, { method: "POST", headers, body: JSON.stringify(body) })
      ).json();
    };
    const { token, user } = await ask("auth/guest", {});
    const { leaseToken } = await ask("session/claim", { sessionId: user.id }, token);
    const mate = new Teammate();
    mate.id = user.id;
    mate.name = user.username;
    // The constructor has already begun to connect, but a socket throws if something is sent
    // before it is open.
    await new Promise((open) => mate.#socket.addEventListener("open", open));
    mate.#socket.addEventListener("message", ({ data }) => mate.received.push(JSON.parse(data)));
    mate.send({ type: "chat-connect", accountToken: token });
    mate.send({ type: "join", room: services.virizaOnlineCoopV48?.getRoom(), hero: "knight" });
    mate.#lease = { gameSessionId: user.id, gameSessionToken: leaseToken };
    mate.launch();
    // The flag is read on each tick, so a test can silence the teammate at any time, and explicit
    // calls of `sendInput` still go out.
    const input = setInterval(() => mate.isSilent || mate.sendInput(), 200);
    // This also runs after a failed test. Without it the teammate would stay in the room, and
    // `beforeEach` of the next test would wait in vain for a squad of one.
    onTestFinished(() => {
      clearInterval(input);
      mate.#socket.close();
    });
    return mate;
  }

  send(message: PartialMessage): void {
    this.#socket.send(JSON.stringify(message));
  }

  launch(): void {
    this.send({ type: "ready", ready: true, ...this.#lease });
  }

  leave(): void {
    this.#socket.close();
  }

  sendEvents(...ev: WorldEvent[]): void {
    this.send({ type: "world", ev });
  }

  sendInput(sector = 1): void {
    const place = { position: { x: 0, y: 0, z: 0 }, yaw: 0, roll: 0, sector, wave: 1 };
    this.send({ type: "input", ...place, health: 100, score: 0 });
  }

  /** The received world events of one kind. */
  events(kind: WorldEvent[0]): WorldEvent[] {
    // Messages of other types add nothing, and the order of arrival is kept. The list covers the
    // whole life of this teammate, so tests compare counts or look for ids.
    return this.received
      .flatMap((message) => (message.type === "world" ? message.ev : []))
      .filter((event) => event[0] === kind);
  }
}

const squad = () => services.virizaCoopV2?.state();
/**
 * The cast hides that the list may be empty, which is why the waiting conditions use `last()?.`.
 */
const last = () => run.obstacles.at(-1) as VirizaRecord;
/** Messages take real time. Meanwhile the game has to go on, because a silent page is replaced as the host. */
const until = (isTrue: () => unknown) =>
  vi.waitFor(() => {
    advance(8);
    drawFrames(1);
    // The second argument puts the source of the condition into the failure message, so a timeout
    // shows what it was waiting for.
    expect(isTrue(), String(isTrue)).toBeTruthy();
  }, 60_000);

// The page, its connection and its private room are opened once and shared by all tests, so state
// that a test changes is still there in the next one. The room can be requested only after the
// connection is open.
beforeAll(async () => {
  await openGame();
  progress.tutorialComplete = true;
  await vi.waitFor(() => expect(services.virizaOnlineCoopV48?.isOpen()).toBe(true), 60_000);
  services.virizaCoopV2?.join({ private: true });
  await vi.waitFor(() => expect(services.virizaOnlineCoopV48?.getRoom()).toBeTruthy(), 60_000);
});

// The previous teammate has to be gone first, or it would count as a member of the next squad.
// Then a run that the last test left going is ended.
beforeEach(async () => {
  await until(() => squad()?.players.length === 1);
  if (run.gameRunning) ops.gameOver();
});

/** Starts a run for both. The first one is the host. */
async function fly(first: "game" | "mate"): Promise<Teammate> {
  // Whoever flies first becomes the host. For "game" the page must already have that role before
  // the teammate joins, because `join` launches at once. For "mate" the page starts only after it
  // has seen the teammate ready.
  if (first === "game") {
    ops.startGame();
    await until(() => squad()?.players[0]?.authority);
  }
  const mate = await Teammate.join();
  await until(() => squad()?.players.some(({ id, ready }) => id === mate.id && ready));
  if (first === "mate") ops.startGame();
  await until(() => squad()?.active && squad()?.players.every(({ ready }) => ready));
  // On a busy machine the wrong one may become the host at any time. A silent one gives that back, so it stays silent.
  mate.isSilent = first === "game";
  // `until` doesn't fit here, as it would keep the page active in both cases. For "mate" the page
  // stands still while the teammate goes on sending, so the role can pass to the teammate. For
  // "game" it is the other way round.
  await vi.waitFor(() => {
    if (mate.isSilent) advance(8);
    expect(squad()?.authority).toBe(first === "game");
  }, 60_000);
  // Raiders, guns and abilities must not interfere.
  ensureShipAbilityState().lastAutoCastAt = Number.POSITIVE_INFINITY;
  Object.assign(run, { lastEnemySpawnTime: Number.POSITIVE_INFINITY, lastShotTime: Number.POSITIVE_INFINITY });
  return mate;
}

test("the host sends its meteors as they are, and sends no received hit back", async () => {
  const mate = await fly("game");
  const meteor = ops.spawnObstacle(clock.now(), { kind: "shielded" }) as VirizaRecord;
  meteor.drift = 0; // it stays over the same place until the teammate has received it
  await until(() => meteor.netId && mate.events("s").some(([, id]) => id === meteor.netId));
  const { netId, speed, health, mesh } = meteor;
  const near = (value: number) => expect.closeTo(value, 2);
  const { x, z } = mesh.position;
  // The order in a spawn event is id, x, z, a number that isn't checked here, speed, health,
  // scale, another number, drift and trait. Positions and sizes are compared to two decimals only,
  // as they are rounded on the way.
  expect(mate.events("s").find(([, id]) => id === netId)).toEqual([
    ...["s", netId, near(x), near(z), expect.any(Number)],
    ...[near(speed), health, near(mesh.scale.x), 0, 0, "shielded"],
  ]);

  const id = meteor.netId as string;
  mate.sendEvents(["h", id, 2]);
  await until(() => meteor.health === health - 2);
  const cluster = ops.spawnObstacle(clock.now(), { kind: "cluster" }) as VirizaRecord;
  await until(() => cluster.netId);
  const { score, waveVirizaAirKills: kills } = run;
  // The same kill is sent twice, as if two pilots had reported it. It must count once for the
  // wave, and the host's own score must not change, because the shot wasn't the host's.
  mate.sendEvents(["k", cluster.netId as string], ["k", cluster.netId as string]);
  // Ten commas skip to the trait, the eleventh element. The cluster breaks up on the host, and its
  // three shards reach the teammate as ordinary spawn events.
  await until(() => mate.events("s").filter(([, , , , , , , , , , trait]) => trait === "clusterShard").length === 3);
  expect(run.obstacles).not.toContain(cluster);
  expect([run.score, run.waveVirizaAirKills]).toEqual([score, kills + 1]);
  // Checked only now, after later events have made the whole trip, so that an echo of the hit
  // would have had time to arrive.
  expect(mate.events("h").filter(([, hit]) => hit === id)).toEqual([]);

  run.carrierIntegrity = 0.4; // rounded down, it would end everybody's run
  await until(() => mate.events("c").some(([, integrity]) => integrity === 1));
});

test("a client has the same meteors and carrier, and sends its hits, kills and repairs", async () => {
  const mate = await fly("mate");
  // Iterates over a copy, because destroying a meteor changes the list itself.
  for (const meteor of [...run.obstacles]) ops.destroyViriza(meteor);
  run.projectiles = []; // shots at meteors from before the room had confirmed the run
  // A client makes no meteors of its own. They come from the host's spawn events only.
  expect(ops.spawnObstacle(clock.now())).toBeUndefined();

  // 0 means no trait. "gold-golden" holds two facts in one string: the type before the hyphen, and
  // the golden flag.
  const traits = [0, "iron", "mender", "crystalShard", "gold-golden"] as const;
  for (const [index, trait] of traits.entries()) {
    // Read by position: x 3, z 4, speed 0.03, health 17, scale 1.4 and drift 0.002. Waiting for
    // each id before the next event makes sure that `last()` is the meteor just sent.
    mate.sendEvents(["s", `m${index}`, 3, 4, 11, 0.03, 17, 1.4, 0, 0.002, trait]);
    await until(() => last()?.netId === `m${index}`);
    expect(last()).toMatchObject({ health: 17, maxHealth: 17, drift: 0.002, radius: expect.closeTo(0.709, 3) });
    expect(last().speed).toBe(0.03);
    expect(last().mesh.scale.x).toBeCloseTo(1.4);
    expect([last().specialVirizaType, last().__golden]).toEqual([
      trait ? trait.split("-")[0] : undefined,
      trait === "gold-golden" || undefined,
    ]);
  }
  const golden = last();
  // Nothing reports this hit directly. The client notices that the health fell from 17 to 12 and
  // sends the difference, 5.
  golden.health -= 5;
  await until(() => mate.events("h").length > 0);
  ops.destroyViriza(golden, true);
  await until(() => mate.events("k").length > 0);
  // Exact lists, so the kill must not add another hit for the remaining 12 points of health. "m4"
  // is the fifth trait, the golden one.
  expect([mate.events("h"), mate.events("k")]).toEqual([[["h", "m4", 5]], [["k", "m4"]]]);

  mate.sendEvents(["c", 900, 3000]);
  await until(() => run.carrierIntegrity === 900 && run.carrierMaxIntegrity === 3000);
  // Damage and repairs on a client leave its carrier as it is: the integrity is still 900 after
  // both calls. Only the host's "c" events change it.
  expect(ops.applyCarrierDamage(100)).toBe(false);
  ops.mendCarrier(600);
  expect(run.carrierIntegrity).toBe(900);
  // For other actions this gives `false`, which matches no number of points.
  const repairs = () => mate.events("f").map(([, action, points]) => action === "rp" && points);
  await until(() => repairs().includes(100)); // the rest of 600
  // The 600 points travel as 250, 250 and 100, so one repair event holds 250 at most.
  expect(repairs().filter((points) => points === 250)).toHaveLength(2);

  // 8 times 40 makes 320 meteors, far more than the 100 that a client keeps.
  for (let i = 0; i < 8; i++) {
    mate.sendEvents(
      ...Array.from({ length: 40 }, (_, n) => ["s", `x${i}-${n}`, 3, 4, 11, 0.03, 17, 1.4, 0, 0, 0] as const),
    );
  }
  // Serves as a marker: messages arrive in order, so once 800 is here, the spawns sent before it
  // have been handled.
  mate.sendEvents(["c", 800, 3000]);
  await until(() => run.carrierIntegrity === 800);
  expect(run.obstacles.length).toBeLessThanOrEqual(100);

  // The integrity of 0 has to end the run while the message is handled. After the next message the
  // page is the host itself, and the outcome must still name the carrier.
  mate.sendEvents(["c", 0, 3000]);
  mate.send({ type: "run-end", score: 0 }); // so this page is the host before its next frame
  await until(() => !run.gameRunning);
  expect(run.outcome).toContain("The evacuation carrier broke apart.");
});

test("the carrier of a squad gets help from a client's dome, too", async () => {
  const mate = await fly("mate");
  run.levelIndex = 29; // the dome isn't unlocked in the first sectors
  const hitTo = async (integrity: number) => {
    mate.sendEvents(["c", integrity, 1000]);
    await until(() => run.carrierIntegrity === integrity);
    clock.skip(1600);
  };
  // The integrity falls from 290 to 280 and then to 240, of 1000. After the first two values the
  // dome must still be closed; the third one opens it.
  for (const integrity of [290, 280]) await hitTo(integrity); // the first value is no hit, the next one is the host's turn
  expect(domeTimeLeft()).toBe(0);
  mate.sendEvents(["c", 240, 1000]);
  await until(() => domeTimeLeft() > 0);
});

test.each<[what: string, leave: PartialMessage]>([
  ["starts a new wave", { type: "rest" }],
  ["comes back from a pause", { type: "pause", paused: true }],
])("a pilot who %s gets the meteors that are already falling", async (_what, leave) => {
  const mate = await fly("game");
  const meteor = ops.spawnObstacle(clock.now()) as VirizaRecord;
  // Without speed and drift the meteor can't leave the sky during the wait, so a second spawn
  // event can only come from the pilot's return.
  Object.assign(meteor, { speed: 0, drift: 0 });
  const timesSent = () => mate.events("s").filter(([, id]) => id === meteor.netId).length;
  await until(() => meteor.netId && timesSent() > 0);
  const before = timesSent();
  mate.send(leave);
  const isAway = () => squad()?.players.some(({ paused, resting }) => paused || resting);
  // The page must see the pilot away before the return is sent. `fly("game")` has silenced the
  // teammate, so no automatic input ends the absence too early.
  await until(isAway);
  // Both cases share this return: the first message ends a pause, the input ends a rest.
  mate.send({ type: "pause", paused: false });
  mate.sendInput();
  await until(() => timesSent() > before);
});

test("new meteors fit the least advanced pilot who flies", async () => {
  const mate = await fly("game");
  const healthOf = () => ops.spawnObstacle(clock.now(), { kind: false })?.maxHealth;
  run.levelIndex = 0; // a run may start in the sector where the last one ended
  // The measure for sector 1, taken while both pilots are there. `levelIndex` counts from 0 and
  // `sector` from 1, so an index of 29 is sector 30.
  const alone = healthOf();
  run.levelIndex = 29;
  const flyAt = async (sector: number) => {
    mate.sendInput(sector);
    // Waits until the service has reported both sectors, since the health of a new meteor depends
    // on what the page knows about the squad.
    const isTold = () => squad()?.players.every((pilot) => pilot.sector === (pilot.id === mate.id ? sector : 30));
    await until(() => isTold() && squad()?.authority);
  };
  await flyAt(1);
  // The host is in sector 30 and the teammate in sector 1, so the meteor has to be as weak as in
  // sector 1.
  expect(healthOf()).toBe(alone);
  await flyAt(30);
  expect(healthOf()).toBeGreaterThan(5 * (alone as number));
});

test("teammates are told of another ship and why one stands still, and see their own", async () => {
  const mate = await fly("game");
  await until(() => document.body.textContent?.includes("has joined the squad."));
  // This pilot as the teammate sees it, from the newest room state that the teammate has received.
  const me = () => {
    const state = mate.received.findLast(({ type }) => type === "room-state") as MessageOf<
      ServiceMessage,
      "room-state"
    >;
    return state.players.find(({ id }) => id === squad()?.me);
  };
  expect(me()).toMatchObject({ paused: false, hero: progress.hero });
  ops.openMenu();
  progress.hero = "knight";
  ops.saveProgress();
  await until(() => me()?.paused && me()?.hero === "knight");
  expect(squad()?.players.find(({ id }) => id === squad()?.me)?.hero).toBe("knight");
  startGameFromMenu();
  await until(() => me()?.paused === false);
  // The break between waves now lasts until the test sets it back, so there is time for the state
  // to reach the teammate.
  run.wavePauseUntil = Number.POSITIVE_INFINITY;
  await until(() => me()?.resting);
  run.wavePauseUntil = 0;
  mate.send({ type: "pause", paused: true });
  const says = (text: string) => until(() => document.getElementById("coopSquad")?.textContent?.includes(text));
  await says("paused");
  mate.send({ type: "pause", paused: false });
  mate.send({ type: "rest" });
  await says("next wave");
  await says("no signal"); // the line is broken
  mate.leave();
  await until(() => document.body.textContent?.includes("has left the squad."));
});

test("a pilot in the menu or on the defeat screen is told once what the friends do", async () => {
  const notices = () => document.getElementById("virizaMegaToastWrap")?.textContent;
  ops.openMenuPage("hangar");
  const mate = await Teammate.join();
  await until(() => notices()?.includes(`${mate.name} has joined the squad.`));
  mate.send({ type: "ready", ready: false });
  await until(() => squad()?.players.some(({ id, runEnded }) => id === mate.id && runEnded));

  // The friend's run is over, so nobody could revive this ship and the defeat screen opens at
  // once.
  ops.startGame();
  goDown();
  const news = () => document.querySelector("#dvDeathScreen[open] [role=status]")?.textContent;
  // The status line must exist and be empty: what happened before the defeat isn't told again.
  await until(() => news() === "");
  mate.send({ type: "lobby-ready", ready: true });
  await until(() => news() === `${mate.name} is waiting for you.`);
  mate.launch();
  await until(() => news() === `${mate.name} has launched without you.`);
  services.virizaFirstRun?.hideScreen();

  ops.openMenuPage("online"); // the lobby shows who leaves
  mate.leave();
  await until(() => squad()?.players.length === 1);
  // The news on the defeat screen must not appear as toasts too, and leaving isn't announced while
  // the lobby is open.
  expect(notices()).not.toMatch(new RegExp(`${mate.name} (is waiting|has launched|has left)`));
});

test("kills count while the friends are still in the lobby", async () => {
  const mate = await fly("game");
  mate.send({ type: "ready", ready: false });
  // Holds when this page's pilot is ready and the teammate is not.
  await until(() => squad()?.players.every(({ id, ready }) => ready === (id !== mate.id)));
  const meteor = ops.spawnObstacle(clock.now()) as VirizaRecord;
  await until(() => meteor.netId);
  ops.destroyViriza(meteor, true);
  await until(() => squad()?.players.some(({ kills }) => kills === 1));
});

test("a pilot whose training ends gets the squad's meteors, without a new start", async () => {
  const mate = await fly("mate");
  const me = () => squad()?.players.find(({ id }) => id === squad()?.me);
  // Training takes the pilot out of the squad's flight without leaving the room: `alone` is set
  // and `ready` is cleared.
  Object.assign(run, { tutorialMode: true });
  progress.tutorialComplete = false;
  await until(() => me()?.alone && !me()?.ready);
  const own = last();
  // Standing still, the training meteor can't fall out of the sky by itself. If it is gone at the
  // end, the switch to the squad's meteors has removed it.
  own.speed = 0;
  progress.tutorialComplete = true;
  await until(() => me()?.ready && ops.isSquadClient());
  mate.sendEvents(["s", "m", 3, 4, 11, 0.03, 17, 1.4, 0, 0, 0]);
  await until(() => last()?.netId === "m");
  expect(run.obstacles).not.toContain(own);
});

test("a pilot who has cleared a sector with friends needs no training later", () => {
  progress.tutorialComplete = false;
  ops.startGame();
  expect(run.tutorialMode).toBe(false);
  ops.completeLevel(clock.now());
  expect(progress.tutorialComplete).toBe(true);
});

test("the host's sky stays empty if nobody's wave needs meteors", async () => {
  const mate = await fly("game");
  mate.send({ type: "rest" });
  await until(() => squad()?.players.some(({ resting }) => resting));
  // More kills than the wave needs, so the host's own wave asks for no more meteors. With the
  // teammate resting, nobody else's does either.
  run.waveVirizaAirKills = 1000;
  run.obstacles = [];
  advance(300);
  drawFrames(1);
  // Neither a new meteor nor a break between waves may come from these frames.
  expect([run.obstacles, run.wavePauseUntil]).toEqual([[], 0]);
  // The input ends the teammate's rest, and the host has to make meteors again, although its own
  // wave still needs none.
  mate.sendInput();
  await until(() => run.obstacles.length > 0);
});

/**
 * Clears everything that could absorb or block the damage first. The result depends on the squad:
 * the ship is downed if it may still be revived, otherwise the run ends.
 */
function goDown(): void {
  Object.assign(run, { playerArmor: 0, playerHitGraceUntil: 0, dashInvulnerableUntil: 0, shieldReady: false });
  ops.applyPlayerDamage(99_999);
}

test("a downed ship does nothing until a teammate revives it or it repairs itself", async () => {
  const mate = await fly("game");
  const full = ops.getMaxHealth();
  goDown();
  expect([run.gameRunning, run.isDown]).toEqual([true, true]);
  ops.spawnObstacle(clock.now());
  run.projectiles = [];
  // Shot, movement and capsule are all tried before the frames below, so one check covers them: no
  // projectile, no change of x, no health.
  ops.spawnProjectile(last(), getWeapon(), {}, 0);
  run.keys.d = true;
  dropCapsule("shield", stage.player.position);
  const { x } = stage.player.position;
  advance(60);
  run.keys.d = false;
  expect([run.projectiles.length, stage.player.position.x - x, run.playerHealth]).toEqual([0, 0, 0]);
  // `splice` also empties the list, so the capsule that wasn't collected can't be picked up later.
  expect(capsules.splice(0)).toHaveLength(1);
  expect(ops.tryDash(clock.now(), stage.player.position)).toBe(false);
  expect(services.virizaSalvo?.launch()).toBe(false);

  services.virizaOnlineCoopV48?.connect(true); // losing the connection doesn't end the run
  drawFrames(1);
  await until(() => squad()?.players.some(({ id, downed }) => id === squad()?.me && downed));
  mate.send({ type: "revive", target: squad()?.me });
  await until(() => !run.isDown);
  // Revived by a teammate, a ship gets 45 percent of its full health, rounded up: 68 of 150. Its
  // own repair gives only 30 percent, 45 of 150.
  expect(run.playerHealth).toBe(Math.ceil(0.45 * full));

  const players = squad()?.players.filter(({ id }) => id === squad()?.me) ?? [];
  // Given to the page directly, without the service: a room with this pilot alone that still
  // expects a lost ship back.
  services.virizaCoopV2?.onMessage({ ...NO_ROOM, players, awaitsShip: true }); // nor does it if the teammate loses it
  goDown();
  // The repair takes 15,000 ms. After 14,900 the ship must still be down, and 100 later it is up.
  clock.skip(14_900);
  drawFrames(1);
  expect(run.isDown).toBe(true);
  clock.skip(100);
  drawFrames(1);
  expect([run.isDown, run.playerHealth]).toEqual([false, Math.ceil(0.3 * full)]);

  mate.send({ type: "downed", down: true });
  await until(() => squad()?.players.some(({ id, downed }) => id === mate.id && downed));
  // With the teammate down as well, nobody is left to help, so the run ends at once.
  goDown();
  expect([run.gameRunning, run.isDown]).toEqual([false, false]);
  // The menu opens on the page where the squad gets ready again.
  await until(() => document.querySelector(".dv-page.active #coopLobby"));
});

test("a downed ship that reconnects before its teammate waits for them", async () => {
  const mate = await fly("game");
  const room = services.virizaOnlineCoopV48?.getRoom();
  goDown();
  services.virizaOnlineCoopV48?.connect(true);
  drawFrames(1);
  // Joining another private room takes the teammate out of this one, so for a while the downed
  // pilot is alone in the squad.
  mate.send({ type: "join", private: true });
  await until(() => squad()?.players.length === 1);
  mate.send({ type: "join", room });
  await until(() => squad()?.players.length === 2);
  expect([run.gameRunning, run.isDown]).toEqual([true, true]);
});

test("a won campaign is not a defeat for a downed ship", async () => {
  await fly("game");
  goDown();
  // The last sector with its pause just over, so the next step is the end of the campaign.
  Object.assign(run, { levelIndex: LEVELS.length - 1, levelPauseUntil: clock.now() });
  startNextLevel(clock.now());
  expect([run.gameRunning, run.isDown, run.playerHealth > 0]).toEqual([false, false, true]);
  await until(() => topDialog()?.id === "dvEnding");
  topDialog()?.close();
});

test("the squad report waits until the campaign's ending is closed, whose buttons it would block", async () => {
  services.virizaStory?.playEnding();
  showSummary({ type: "run-summary", mode: "coop", winner: "", mvp: "", teamScore: 1, players: [] });
  expect(topDialog()?.id).toBe("dvEnding");
  topDialog()?.close();
  await until(() => topDialog()?.id === "coopSummary");
  topDialog()?.close();
});

test("a pilot with a new sign-in stays in the squad, such as a guest who saves the progress", async () => {
  const online = services.virizaOnlineCoopV48;
  const room = online?.getRoom();
  window.dispatchEvent(new Event("viriza-account-changed"));
  // The room is left at once when the account changes. The poll below then waits for the way back
  // into the same one.
  expect(online?.getRoom()).toBe("");
  await expect.poll(() => [online?.getRoom(), squad()?.players.length]).toEqual([room, 1]);
});

// The room is remembered under the real account, and only then is the account changed, as if
// somebody else had opened the page. The stranger comes first, because an invitation for the owner
// would still be there in the second round.
test("a reloaded page invites its own pilot to the last room, and nobody else", () => {
  const { accountId } = progress;
  const isInvited = ["another pilot", accountId].map((pilot) => {
    rememberRoom("ABC234");
    progress.accountId = pilot;
    inviteToLastRoom();
    progress.accountId = accountId;
    return hasInvite();
  });
  forgetInvite();
  expect(isInvited).toEqual([false, true]);
});
