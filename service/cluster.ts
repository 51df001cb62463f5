/**
 * The other processes of the service, if there are several. Each room lives in one of them; a page that joins it through
 * another one is relayed there. The processes find each other through their shared database.
 */
import { randomUUID } from "node:crypto";
import type { IncomingMessage } from "node:http";
import { setTimeout } from "node:timers/promises";
import { WebSocket } from "ws";
import type { ChatLine, MessageOf, PageMessage } from "../app/game/core/online-messages.ts";
import type { Database } from "./database.ts";
import { readReconnectToken } from "./rooms/reconnect-token.ts";
import { type Connection, kindOf, MAX_LISTED, type RoomEntry } from "./rooms/rooms.ts";
import { readSigned, sign } from "./secrets.ts";

/** How often a process reports that it is running, and after how long without a report the others drop it. */
const HEARTBEAT_MS = 5000;
const HEARTBEAT_TIMEOUT_MS = 20_000;
/** How often a process writes its rooms to the database. */
const ROOMS_MS = 500;
const CONNECT_TIMEOUT_MS = 3000;
/** How long the signed header of a relay connection is valid. */
const HEADER_VALID_MS = 300_000;
/** The database's clock, because those of the processes may differ. */
const NOW = "(extract(epoch from now()) * 1000)::bigint";
/** Says for which pilot another process opens a connection. */
const PILOT_HEADER = "x-kalvion-pilot";

type Pilot = Connection["pilot"];
type JoinRequest = MessageOf<PageMessage, "join">;

/** What every process passes on to its own pages. */
export interface Broadcast {
  chat?: ChatLine;
  /** A new sign-in, with the hash of its token. It ends the account's other sign-ins. */
  signIn?: { id: string; token: string };
}

/** What the others need to know about this process. */
export interface OwnProcess {
  entries(): RoomEntry[];
  /** Ids of the accounts whose pages are connected here. */
  online(): Iterable<string>;
}

export class Cluster {
  readonly #id = randomUUID();
  #address = "";
  #isRegistered = Promise.resolve();
  readonly #timers: NodeJS.Timeout[] = [];
  /** The rooms of this process as they were last written to the database, by code. */
  readonly #written = new Map<string, string>();
  #onlineElsewhere: string[] = [];
  #own: OwnProcess = { entries: () => [], online: () => [] };

  constructor(
    readonly database: Database,
    readonly channel: NonNullable<Database["channel"]>,
    /** Signs the relay connections and the reconnect tokens. */
    readonly key: string,
  ) {}

  /** Registers this process under the address at which the others reach it. */
  open(address: string, own: OwnProcess): void {
    this.#address = address;
    this.#own = own;
    this.#isRegistered = this.#sendHeartbeat().catch(() => {});
    this.#timers.push(
      setInterval(() => this.#sendHeartbeat().catch(() => {}), HEARTBEAT_MS),
      setInterval(() => this.#writeRooms().catch(() => {}), ROOMS_MS),
    );
  }

  /** This process's rooms stay in the database, so that their pilots find each other again in another process. */
  close(): void {
    for (const timer of this.#timers) clearInterval(timer);
  }

  /** Calls the listener with each broadcast of the other processes. Resolves once it is listening. */
  receive(listener: (broadcast: Broadcast) => void): Promise<void> {
    return this.channel.listen((text) => {
      const { from, ...broadcast } = JSON.parse(text) as Broadcast & { from: string };
      if (from !== this.#id) listener(broadcast);
    });
  }

  send(broadcast: Broadcast): void {
    this.channel.send(JSON.stringify({ from: this.#id, ...broadcast })).catch(console.error);
  }

  /** Accounts that are online in other processes. */
  get online(): readonly string[] {
    return this.#onlineElsewhere;
  }

  /** The open rooms of all processes, as the page's list shows them. */
  async list(): Promise<object[]> {
    const rows = await this.database.query<{ listed: string }>(
      "select listed from rooms where listed is not null order by players desc, code limit $1",
      [MAX_LISTED],
    );
    return rows.map(({ listed }) => JSON.parse(listed));
  }

  /**
   * Looks for the room that a pilot wants to join. Returns a connection to the process that has it. If there is none,
   * returns the request to be answered here. It may name a room whose process has ended and which is to be reopened here.
   */
  async findRoom(pilot: Pilot, request: JoinRequest): Promise<WebSocket | JoinRequest> {
    await this.#isRegistered;
    const token = readReconnectToken(request.reconnectToken, pilot.id, this.key, Date.now());
    const code = request.quick ? token?.code : request.room;
    if (code) {
      const isReturning = token?.code === code;
      let room = await this.#lookUp(code);
      if (!room && !isReturning) {
        await setTimeout(2 * ROOMS_MS); // the room may be too new to be in the database
        room = await this.#lookUp(code);
      }
      const relay = room && (await this.#connect(room.address, pilot));
      if (relay) return relay;
      const isHere = room?.id === this.#id; // its process hasn't ended, so there is nothing to reopen
      if (isReturning && !isHere && (room || !request.quick)) {
        if (await this.#claim(code, room?.id)) return { ...request, room: code, quick: false };
        return this.findRoom(pilot, request); // another process was quicker
      }
    }
    if (!request.quick) return request;
    const [match] = await this.database.query<{ address: string }>(
      "select address from rooms join processes on id = process where kind = $1 order by players desc limit 1",
      [kindOf(request)],
    );
    return (match && (await this.#connect(match.address, pilot))) ?? request;
  }

  async #lookUp(code: string): Promise<{ id: string; address: string } | undefined> {
    const [room] = await this.database.query<{ id: string; address: string }>(
      "select id, address from rooms join processes on id = process where code = $1",
      [code],
    );
    return room;
  }

  /** The pilot for whom another process has opened a connection; `undefined` if it comes from a page. */
  pilotOf({ headers }: IncomingMessage): Pilot | undefined {
    const header = readSigned<Pilot & { at: number }>(String(headers[PILOT_HEADER]), this.key);
    return header && Date.now() - header.at < HEADER_VALID_MS ? { id: header.id, name: header.name } : undefined;
  }

  #connect(address: string, pilot: Pilot): Promise<WebSocket | undefined> {
    if (address === this.#address) return Promise.resolve(undefined); // an entry from before this process's restart
    const headers = { [PILOT_HEADER]: sign({ ...pilot, at: Date.now() }, this.key) };
    const socket = new WebSocket(address, { headers, handshakeTimeout: CONNECT_TIMEOUT_MS, perMessageDeflate: false });
    return new Promise((resolve) => {
      socket.once("open", () => resolve(socket));
      socket.on("error", () => resolve(undefined));
    });
  }

  /** Makes a room this process's own, unless a process other than `previousOwner` has it. */
  async #claim(code: string, previousOwner = ""): Promise<boolean> {
    const claimed = await this.database.query(
      `insert into rooms (code, process) values ($1, $2)
        on conflict (code) do update set process = excluded.process where rooms.process = $3 returning code`,
      [code, this.#id, previousOwner],
    );
    return claimed.length > 0;
  }

  async #sendHeartbeat(): Promise<void> {
    const { query } = this.database;
    await query(
      `insert into processes (id, address, heard_at, online) values ($1, $2, ${NOW}, $3)
        on conflict (id) do update set heard_at = excluded.heard_at, online = excluded.online`,
      [this.#id, this.#address, JSON.stringify([...this.#own.online()])],
    );
    await query(`delete from processes where heard_at < ${NOW} - $1`, [HEARTBEAT_TIMEOUT_MS]);
    const others = await query<{ online: string }>("select online from processes where id <> $1", [this.#id]);
    this.#onlineElsewhere = others.flatMap(({ online }) => JSON.parse(online));
    // Another process may have deleted this one and its rooms after a late heartbeat, so all are written again.
    for (const code of this.#written.keys()) this.#written.set(code, "");
  }

  async #writeRooms(): Promise<void> {
    const rooms = this.#own.entries();
    const codes = new Set(rooms.map(({ code }) => code));
    for (const code of this.#written.keys()) {
      if (codes.has(code)) continue;
      await this.database.query("delete from rooms where code = $1 and process = $2", [code, this.#id]);
      this.#written.delete(code); // if the database is down, the next call tries again
    }
    for (const room of rooms) {
      const { code, kind, players, listed } = room;
      const entry = JSON.stringify(room);
      if (this.#written.get(code) === entry) continue;
      this.#written.set(code, entry);
      await this.database.query(
        `insert into rooms (code, process, kind, players, listed) values ($1, $2, $3, $4, $5)
          on conflict (code) do update set kind = excluded.kind, players = excluded.players, listed = excluded.listed
            where rooms.process = excluded.process`,
        [code, this.#id, kind, players, listed ? JSON.stringify(listed) : null],
      );
    }
  }
}
