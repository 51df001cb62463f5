/**
 * Simulated pilots for the benchmark: they fly in squads of four, send as many messages as the pages of a busy fight,
 * and measure how long these take to reach a teammate.
 */
import { type ChildProcess, fork } from "node:child_process";
import { setTimeout as sleep } from "node:timers/promises";
import { fileURLToPath } from "node:url";
import { WebSocket } from "ws";

const SQUAD = 4;
/** A single client process would be the bottleneck instead of the service. */
const PROCESSES = 4;
/** How many squads of each process join at the same time. That is faster than one after another. */
const JOINING = 8;
const INPUTS_PER_SECOND = 15;
const WORLDS_PER_SECOND = 10;
const ROUNDS = 3;
const ROUND_MS = 3000;

interface Task {
  address: string;
  /** The account token of each pilot. */
  tokens: string[];
}

/**
 * The 99th percentile of the message delay in ms, from the best of several rounds: other programs only slow it down.
 */
export async function flySquads({ address, tokens }: Task): Promise<number> {
  const share = tokens.length / PROCESSES;
  const processes = Array.from({ length: PROCESSES }, (_, index) => {
    const process = fork(fileURLToPath(import.meta.url), { execArgv: ["--import", "tsx"] });
    process.send({ address, tokens: tokens.slice(index * share, (index + 1) * share) });
    return process;
  });
  await Promise.all(processes.map(next)); // all squads are flying
  let best = Number.POSITIVE_INFINITY;
  for (let round = 0; round < ROUNDS; round++) {
    for (const process of processes) process.send("measure");
    const times = (await Promise.all(processes.map(next<number[]>))).flat().sort((a, b) => a - b);
    best = Math.min(best, times[Math.floor(times.length * 0.99)] ?? best);
  }
  for (const process of processes) process.disconnect();
  return best;
}

function next<Message>(process: ChildProcess | NodeJS.Process): Promise<Message> {
  return new Promise((resolve, reject) => {
    process.once("message", (message) => resolve(message as Message));
    process.once("disconnect", () => reject(new Error("The squads have crashed.")));
  });
}

/** Joins a room, or creates one if `room` is empty, and starts to fly. Returns the room's code. */
async function fly(address: string, token: string, room: string, receive: (frame: Buffer) => void): Promise<string> {
  const claim = await fetch(`${address}/api/session/claim`, {
    method: "POST",
    headers: { authorization: `Bearer ${token}` },
    body: '{"sessionId":"page"}',
  });
  const { leaseToken } = (await claim.json()) as { leaseToken: string };
  const socket = new WebSocket(address.replace("http", "ws"));
  const send = (message: object) => socket.send(JSON.stringify(message));
  await new Promise((resolve, reject) => socket.once("open", resolve).once("error", reject));
  const joined = new Promise<string>((resolve, reject) => {
    socket.once("close", (code) => reject(new Error(`The service has closed a socket with ${code}.`)));
    socket.on("message", (frame: Buffer) => {
      if (frame.includes('"type":"joined"')) resolve(JSON.parse(frame.toString()).room);
      else receive(frame);
    });
  });
  send({ type: "chat-connect", accountToken: token });
  send({ type: "join", room, private: true });
  const code = await joined;
  send({ type: "ready", ready: true, gameSessionId: "page", gameSessionToken: leaseToken });

  let angle = Math.random() * 10;
  setInterval(() => {
    angle += 0.05;
    const position = { x: Math.sin(angle) * 9, y: 0, z: Math.cos(angle) * 9 };
    send({ type: "input", position, health: 187.5, wave: 2, score: 48_230, yaw: angle, roll: -0.321 });
  }, 1000 / INPUTS_PER_SECOND);
  setInterval(() => {
    const now = String(Math.round(performance.now() * 100));
    send({
      type: "world",
      ev: [
        ["k", now],
        ["h", "4d3f1a", 12.5],
        ["f", "s", 1.234, 2.345, -3.456, ""],
      ],
    });
  }, 1000 / WORLDS_PER_SECOND);
  return code;
}

/** What precedes the time of sending in a "world" message. */
const TIME_MARK = '["k","';

if (process.send) {
  process.once("disconnect", () => process.exit()); // the benchmark is over
  const { address, tokens } = await next<Task>(process);
  let times: number[] = [];
  const receive = (frame: Buffer) => {
    const start = frame.indexOf(TIME_MARK);
    if (start < 0) return;
    const sentAt = Number.parseInt(frame.toString("latin1", start + TIME_MARK.length, start + 30), 10) / 100;
    times.push(performance.now() - sentAt);
  };
  const joinSquads = async (_: unknown, start: number) => {
    for (let first = start * SQUAD; first < tokens.length; first += JOINING * SQUAD) {
      let room = "";
      for (const token of tokens.slice(first, first + SQUAD)) room = await fly(address, token, room, receive);
    }
  };
  await Promise.all(Array.from({ length: JOINING }, joinSquads));
  process.send("flying");
  for (;;) {
    await next(process);
    times = [];
    await sleep(ROUND_MS);
    process.send(times);
  }
}
