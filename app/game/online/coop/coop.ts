/** Flying together: which part follows which word of the service, and the order of a drawn frame. */
import { CARRIER_LOST } from "../../combat/threats/carrier-damage";
import { isPlaying } from "../../core/loop/run-clock";
import { on } from "../../core/moments";
import { ops, wrap } from "../../core/operations";
import { publish, services } from "../../core/services";
import { run } from "../../core/state/run";
import { stage } from "../../core/state/stage";
import { inRoom, roomToKeep } from "../rooms/online-client";
import type { OnlineMessage } from "../rooms/socket";
import { hasJoined, isRefused, type JoinRequest, join, leave, wish } from "./joining";
import { startCountdown } from "./launch-countdown";
import { forgetCarrier, hearCarrier, hearRepair, syncCarrier } from "./shared-carrier";
import { hearHit, hearKill, hearLoss, hearMeteor, reportSky } from "./shared-sky";
import { endRace, endRun, revive, waitForHelp } from "./ship-down";
import { forgetSquad, maySpeakOfSky, myId, type RoomState, type SquadPilot, squad, takeRoomState } from "./squad";
import { type RunSummary, showReport } from "./squad-report";
import { keepTogether, playTeamCombo } from "./squad-rules";
import { flyTeammates, followTeammates, showAct, teammateCount } from "./teammates";
import { readEvents, type WorldEvent } from "./world-events";

const PING_MS = 5000;

declare module "../../core/services" {
  interface Services {
    virizaCoopV2: {
      /** Sees each message of the online service first; true keeps it from the others. */
      onMessage(message: OnlineMessage): boolean;
      /** What the next room is to be. */
      joinOptions(): typeof wish;
      join(request?: JoinRequest): void;
      leave(): void;
      state(): {
        players: readonly SquadPilot[];
        mode: string;
        authority: boolean;
        active: boolean;
        downed: boolean;
        /** Teammates that are drawn. */
        remotes: number;
        me: string;
      };
    };
  }
}

/** Messages that are the squad's alone. */
const OWN: Readonly<Record<string, (message: never) => void>> = {
  world({ from = "", ev }: { from?: string; ev?: unknown }) {
    for (const event of readEvents({ ev })) follow(from, event);
  },
  pong({ t }: { t?: number }) {
    squad.ping = t === undefined ? 0 : Math.max(0, Date.now() - t);
  },
  revived: ({ by }: { by?: string }) => revive(by || "a teammate"),
  "team-combo": ({ names }: { names?: string[] }) => playTeamCombo(names ?? []),
  "start-countdown": ({ at, serverTime }: { at: number; serverTime?: number }) => startCountdown(at, serverTime),
  "run-summary": (summary: RunSummary) => showReport(summary),
  "race-over"() {
    if (run.gameRunning) endRace();
  },
};

/** Those that others hear as well. */
const SHARED: Readonly<Record<string, (message: never) => void>> = {
  "room-state"(state: RoomState) {
    takeRoomState(state);
    followTeammates();
  },
  joined: hasJoined,
  error({ code = "", message }: { code?: string; message?: string }) {
    if (["room-not-found", "room-full", "joined-elsewhere"].includes(code)) isRefused(message);
  },
};

const EVENTS: {
  [Kind in WorldEvent[0]]: (event: Extract<WorldEvent, readonly [Kind, ...unknown[]]>, from: string) => void;
} = {
  s: hearMeteor,
  h: hearHit,
  k: hearKill,
  g: hearLoss,
  c(told) {
    if (hearCarrier(told)) endRun(CARRIER_LOST);
  },
  f(act, from) {
    if (act[1] === "rp") hearRepair(act);
    else showAct(from, act);
  },
};

function follow(from: string, event: WorldEvent): void {
  const [kind] = event;
  if ("sgc".includes(kind) && !maySpeakOfSky(from)) return;
  EVENTS[kind](event as never, from);
}

let wasInRoom = false;
let pingedAt = 0;

on("frame", (now) => {
  if (inRoom()) ping(now);
  else if (wasInRoom) {
    // The mates' ships are gone from the deck at once.
    if (isPlaying() && roomToKeep()) ops.showMegaToast("Connection lost. Reconnecting...", "error");
    forgetSquad();
    forgetCarrier();
    followTeammates();
  }
  wasInRoom = inRoom();
  syncCarrier(now);
  reportSky(now);
  flyTeammates(now);
  waitForHelp();
  keepTogether();
});

function ping(now: number): void {
  if (now - pingedAt < PING_MS) return;
  pingedAt = now;
  services.virizaOnlineCoopV48?.send({ type: "ping", t: Date.now(), ms: squad.ping });
}

/** Where the pilots of a room set out, so far apart that their names are read: x and z on the deck. */
const STATIONS = [
  [-4.2, 0],
  [4.2, 0],
  [0, -4],
  [0, 4],
] as const;

function takeStation(): void {
  const station = STATIONS[squad.players.findIndex(({ id }) => id === myId())];
  if (station && ops.isInCompany()) [stage.player.position.x, stage.player.position.z] = station;
}

wrap("startGame", "coop", (next) => (request) => {
  forgetCarrier();
  const started = next(request);
  if (started) takeStation();
  return started;
});

publish("virizaCoopV2", {
  onMessage(message) {
    (SHARED[message.type] as ((message: OnlineMessage) => void) | undefined)?.(message);
    const act = OWN[message.type] as ((message: OnlineMessage) => void) | undefined;
    act?.(message);
    return act !== undefined;
  },
  joinOptions: () => ({ ...wish }),
  join,
  leave,
  state: () => ({
    players: squad.players,
    mode: squad.mode,
    authority: ops.isInCompany() && !ops.isSquadClient(),
    active: ops.isInCompany(),
    downed: run.isDown,
    remotes: teammateCount(),
    me: myId(),
  }),
});
