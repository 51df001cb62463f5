/** A real game and its service; the teammate is a page without a picture, which says only what a test lets it say. */
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { advance, drawFrames, openGame } from "../../../../test/open-game";
import { ensureShipAbilityState } from "../../combat/abilities/auto-cast-boost";
import { serviceRoot, socketAddress } from "../../core/browser/service-address";
import { clock } from "../../core/loop/clock";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { getWeapon } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import type { VirizaRecord } from "../../core/state/records";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { LEVELS } from "../../core/tables";
import { startNextLevel } from "../../progression/run/sector";
import { forgetInvite, hasInvite, inviteBack, keepRoom } from "./invite";
import type { WorldEvent } from "./world-events";

// biome-ignore lint/suspicious/noExplicitAny: the tests say what they expect of it
type Word = Record<string, any>;

/** A pilot in the same room. */
class Mate {
  id = "";
  isSilent = false;
  readonly heard: Word[] = [];
  readonly #socket = new WebSocket(socketAddress());
  #position = { x: 0, y: 0, z: 0 };

  static async join(): Promise<Mate> {
    const ask = async (path: string, body: object, token = "") => {
      const headers = { "content-type": "application/json", ...(token && { authorization: `Bearer ${token}` }) };
      return (
        await fetch(`${serviceRoot()}/api/${path}`, { method: "POST", headers, body: JSON.stringify(body) })
      ).json();
    };
    const { token, user } = await ask("auth/guest", {});
    const { leaseToken } = await ask("session/claim", { sessionId: user.id }, token);
    const mate = new Mate();
    mate.id = user.id;
    await new Promise((open) => mate.#socket.addEventListener("open", open));
    mate.#socket.addEventListener("message", ({ data }) => mate.heard.push(JSON.parse(data)));
    mate.say({ type: "chat-connect", accountToken: token });
    mate.say({ type: "join", room: services.virizaOnlineCoopV48?.getRoom(), hero: "knight" });
    mate.say({ type: "ready", ready: true, gameSessionId: user.id, gameSessionToken: leaseToken });
    const input = setInterval(() => mate.isSilent || mate.fly({}), 200);
    onTestFinished(() => {
      clearInterval(input);
      mate.#socket.close();
    });
    return mate;
  }

  say(message: Word): void {
    this.#socket.send(JSON.stringify(message));
  }

  tell(...ev: WorldEvent[]): void {
    this.say({ type: "world", ev });
  }

  fly(place: { x?: number; z?: number }): void {
    Object.assign(this.#position, place);
    this.say({ type: "input", position: this.#position, health: 100, wave: 1, score: 0, yaw: 0, roll: 0 });
  }

  /** What the squad was told of, by its kind. */
  told(kind: string): WorldEvent[] {
    return this.heard.flatMap(({ type, ev }) => (type === "world" ? ev : [])).filter(([first]) => first === kind);
  }
}

const squad = () => services.virizaCoopV2?.state();
const last = () => run.obstacles.at(-1) as VirizaRecord;
/** Real time passes for the line, and steps for the game: a page that is silent loses the sky. */
const until = (isTrue: () => unknown) =>
  vi.waitFor(() => {
    advance(8);
    drawFrames(1);
    expect(isTrue(), String(isTrue)).toBeTruthy();
  }, 10_000);

beforeAll(async () => {
  await openGame();
  progress.tutorialComplete = true;
  await vi.waitFor(() => expect(services.virizaOnlineCoopV48?.isOpen()).toBe(true));
  services.virizaCoopV2?.join({ private: true });
  await vi.waitFor(() => expect(services.virizaOnlineCoopV48?.getRoom()).toBeTruthy());
});

beforeEach(async () => {
  await until(() => squad()?.players.length === 1);
  if (run.gameRunning) ops.gameOver();
});

/** Both fly; whoever is first has the sky. */
async function fly(first: "game" | "mate"): Promise<Mate> {
  if (first === "game") {
    ops.startGame();
    await until(() => squad()?.players[0]?.authority);
  }
  const mate = await Mate.join();
  await until(() => squad()?.players.some(({ id, ready }) => id === mate.id && ready));
  if (first === "mate") ops.startGame();
  await until(() => squad()?.active && squad()?.players.every(({ ready }) => ready));
  // A busy machine may have silenced one of them so long that the other got the sky: who is not to have it keeps still.
  mate.isSilent = first === "game";
  await vi.waitFor(() => {
    if (mate.isSilent) advance(8);
    expect(squad()?.authority).toBe(first === "game");
  }, 10_000);
  mate.isSilent = false;
  // Neither raiders nor the ship's guns and abilities come in between.
  ensureShipAbilityState().lastAutoCastAt = Number.POSITIVE_INFINITY;
  Object.assign(run, { lastEnemySpawnTime: Number.POSITIVE_INFINITY, lastShotTime: Number.POSITIVE_INFINITY });
  return mate;
}

test("who makes the meteors tells of them as they are, and of no hit that was told", async () => {
  const mate = await fly("game");
  const meteor = ops.spawnObstacle(clock.now(), { kind: "shielded" }) as VirizaRecord;
  meteor.drift = 0; // it stays over its place until the mate has heard
  await until(() => meteor.netId && mate.told("s").some(([, id]) => id === meteor.netId));
  const { netId, speed, health, mesh } = meteor;
  const near = (value: number) => expect.closeTo(value, 2);
  const { x, z } = mesh.position;
  expect(mate.told("s").find(([, id]) => id === netId)).toEqual([
    ...["s", netId, near(x), near(z), expect.any(Number)],
    ...[near(speed), health, near(mesh.scale.x), 0, 0, "shielded"],
  ]);

  const id = meteor.netId as string;
  mate.tell(["h", id, 2]);
  await until(() => meteor.health === health - 2);
  const cluster = ops.spawnObstacle(clock.now(), { kind: "cluster" }) as VirizaRecord;
  await until(() => cluster.netId);
  const { score, waveVirizaAirKills: kills } = run;
  mate.tell(["k", cluster.netId as string], ["k", cluster.netId as string]);
  await until(() => mate.told("s").filter(([, , , , , , , , , , mark]) => mark === "clusterShard").length === 3);
  expect(run.obstacles).not.toContain(cluster);
  expect([run.score, run.waveVirizaAirKills]).toEqual([score, kills + 1]);
  expect(mate.told("h").filter(([, hit]) => hit === id)).toEqual([]);

  run.carrierIntegrity = 0.4; // nobody's run ends by rounding
  await until(() => mate.told("c").some(([, integrity]) => integrity === 1));
});

test("a guest has the same meteors and the same carrier, and says what happens to them", async () => {
  const mate = await fly("mate");
  for (const meteor of [...run.obstacles]) ops.destroyViriza(meteor);
  expect(ops.spawnObstacle(clock.now())).toBeUndefined();

  const marks = [0, "iron", "mender", "crystalShard", "gold-golden"] as const;
  for (const [index, mark] of marks.entries()) {
    mate.tell(["s", `m${index}`, 3, 4, 11, 0.03, 17, 1.4, 0, 0.002, mark]);
    await until(() => last()?.netId === `m${index}`);
    expect(last()).toMatchObject({ health: 17, maxHealth: 17, drift: 0.002, radius: expect.closeTo(0.709, 3) });
    expect(last().speed).toBe(0.03);
    expect(last().mesh.scale.x).toBeCloseTo(1.4);
    expect([last().specialVirizaType, last().__golden]).toEqual([
      mark ? mark.split("-")[0] : undefined,
      mark === "gold-golden" || undefined,
    ]);
  }
  const golden = last();
  golden.health -= 5;
  await until(() => mate.told("h").length > 0);
  ops.destroyViriza(golden, true);
  await until(() => mate.told("k").length > 0);
  expect([mate.told("h"), mate.told("k")]).toEqual([[["h", "m4", 5]], [["k", "m4"]]]);

  mate.tell(["c", 900, 3000]);
  await until(() => run.carrierIntegrity === 900 && run.carrierMaxIntegrity === 3000);
  expect(ops.applyCarrierDamage(100)).toBe(false);
  ops.mendCarrier(600);
  expect(run.carrierIntegrity).toBe(900);
  const asked = () => mate.told("f").map(([, act, points]) => act === "rp" && points);
  await until(() => asked().includes(100)); // the rest of 600
  expect(asked().filter((points) => points === 250)).toHaveLength(2);

  for (let i = 0; i < 8; i++) {
    mate.tell(...Array.from({ length: 40 }, (_, n) => ["s", `x${i}-${n}`, 3, 4, 11, 0.03, 17, 1.4, 0, 0, 0] as const));
  }
  mate.tell(["c", 800, 3000]);
  await until(() => run.carrierIntegrity === 800);
  expect(run.obstacles.length).toBeLessThanOrEqual(100);

  mate.tell(["c", 0, 3000]);
  mate.say({ type: "run-end", score: 0 }); // this page has the sky before its next frame
  await until(() => !run.gameRunning);
  expect(run.outcome).toContain("The evacuation carrier broke apart.");
});

function goDown(): void {
  Object.assign(run, { playerArmor: 0, playerHitGraceUntil: 0, dashInvulnerableUntil: 0, shieldReady: false });
  ops.applyPlayerDamage(99_999);
}

test("a ship that goes down does nothing, and comes back by a mate or by itself", async () => {
  const mate = await fly("game");
  const full = ops.getMaxHealth();
  goDown();
  expect([run.gameRunning, run.isDown]).toEqual([true, true]);
  ops.spawnObstacle(clock.now());
  run.projectiles = [];
  ops.spawnProjectile(last(), getWeapon(), {}, 0);
  run.keys.d = true;
  const { x } = stage.player.position;
  advance(60);
  run.keys.d = false;
  expect([run.projectiles.length, stage.player.position.x - x, run.playerHealth]).toEqual([0, 0, 0]);
  expect(ops.tryDash(clock.now(), stage.player.position)).toBe(false);
  expect(services.virizaSalvo?.launch()).toBe(false);

  services.virizaOnlineCoopV48?.connect(true); // a line that breaks ends nothing
  drawFrames(1);
  await until(() => squad()?.players.some(({ id, downed }) => id === squad()?.me && downed));
  mate.say({ type: "revive", target: squad()?.me });
  await until(() => !run.isDown);
  expect(run.playerHealth).toBe(Math.ceil(0.45 * full));

  const players = squad()?.players.filter(({ id }) => id === squad()?.me);
  services.virizaCoopV2?.onMessage({ type: "room-state", players, awaitsShip: true }); // the mate's line does neither
  goDown();
  clock.skip(14_900);
  drawFrames(1);
  expect(run.isDown).toBe(true);
  clock.skip(100);
  drawFrames(1);
  expect([run.isDown, run.playerHealth]).toEqual([false, Math.ceil(0.3 * full)]);

  mate.say({ type: "downed", down: true });
  await until(() => squad()?.players.some(({ id, downed }) => id === mate.id && downed));
  goDown();
  expect([run.gameRunning, run.isDown]).toEqual([false, false]);
  // The deck opens where the squad gets ready again.
  await until(() => document.querySelector(".dv-page.active #coopLobby"));
});

test("a ship that is down, and back on the line before its mate has taken off again, waits", async () => {
  const mate = await fly("game");
  const room = services.virizaOnlineCoopV48?.getRoom();
  goDown();
  services.virizaOnlineCoopV48?.connect(true);
  drawFrames(1);
  mate.say({ type: "join", private: true });
  await until(() => squad()?.players.length === 1);
  mate.say({ type: "join", room });
  await until(() => squad()?.players.length === 2);
  expect([run.gameRunning, run.isDown]).toEqual([true, true]);
});

test("a campaign that is won is no defeat for a ship that is down", async () => {
  await fly("game");
  goDown();
  Object.assign(run, { levelIndex: LEVELS.length - 1, levelPauseUntil: clock.now() });
  startNextLevel(clock.now());
  expect([run.gameRunning, run.isDown, run.playerHealth > 0]).toEqual([false, false, true]);
});

test("a pilot with a new sign-in, as a guest who saves the progress, stays in the squad", async () => {
  const online = services.virizaOnlineCoopV48;
  const room = online?.getRoom();
  window.dispatchEvent(new Event("viriza-account-changed"));
  expect(online?.getRoom()).toBe("");
  await vi.waitFor(() => expect([online?.getRoom(), squad()?.players.length]).toEqual([room, 1]));
});

test("a page that comes back leads its own pilot into the room again, and nobody else", () => {
  const { accountId } = progress;
  const isInvited = ["another pilot", accountId].map((pilot) => {
    keepRoom("ABC234");
    progress.accountId = pilot;
    inviteBack();
    progress.accountId = accountId;
    return hasInvite();
  });
  forgetInvite();
  expect(isInvited).toEqual([false, true]);
});
