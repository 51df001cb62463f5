/**
 * The service's other processes. Each room is in one of them; whoever asks another
 * one for it is passed on. They find each other through the database that they share.
 */
import { randomUUID } from "node:crypto";
import type { IncomingMessage } from "node:http";
import { setTimeout } from "node:timers/promises";
import { WebSocket } from "ws";
import type { ChatLine } from "./chat.ts";
import type { Database } from "./database.ts";
import type { Message } from "./rooms/messages.ts";
import { kindOf, type Line, MOST_LISTED, type RoomEntry } from "./rooms/rooms.ts";
import { readSeat } from "./rooms/seat.ts";
import { readSigned, sign } from "./secrets.ts";

/** How often a process says that it is there, and when the others take it for gone. */
const BEAT_MS = 5000;
const GONE_MS = 20_000;
/** How often its rooms are entered in the directory. */
const ENTER_MS = 500;
const PATIENCE_MS = 3000;
/** How long a call for a pilot may be under way. */
const CALL_MS = 300_000;
/** On the database's clock, which is the same for all. */
const NOW = "(extract(epoch from now()) * 1000)::bigint";
/** The header by which a process says for whom it asks. */
const PILOT = "x-kalvion-pilot";

type Pilot = Line["pilot"];

/** What concerns the pages of all processes. */
export interface News {
  chat?: ChatLine;
  /** A sign-in, by the hash of its token: all others of that account have ended. */
  signIn?: { id: string; token: string };
}

/** This process, as the others need it. */
export interface Here {
  entries(): RoomEntry[];
  /** Accounts that have the game open. */
  online(): Iterable<string>;
}

export class Neighbours {
  readonly #id = randomUUID();
  #address = "";
  #isOpen = Promise.resolve();
  readonly #timers: NodeJS.Timeout[] = [];
  /** What the directory holds of each room here. */
  #entered = new Map<string, string>();
  #onlineElsewhere: string[] = [];
  #here: Here = { entries: () => [], online: () => [] };

  constructor(
    readonly database: Database,
    readonly news: NonNullable<Database["news"]>,
    /** Signs the calls from one process to another, and the tickets back into a room. */
    readonly key: string,
  ) {}

  /** Begins, once it is known where the others reach this process. */
  open(address: string, here: Here): void {
    this.#address = address;
    this.#here = here;
    this.#isOpen = this.#beat().catch(() => {});
    this.#timers.push(
      setInterval(() => this.#beat().catch(() => {}), BEAT_MS),
      setInterval(() => this.#enter().catch(() => {}), ENTER_MS),
    );
  }

  /** What the directory holds stays: by it the pilots find each other in another process. */
  close(): void {
    for (const timer of this.#timers) clearInterval(timer);
  }

  /** Resolves once nothing is missed. */
  hear(listener: (news: News) => void): Promise<void> {
    return this.news.hear((text) => {
      const { from, ...news } = JSON.parse(text) as News & { from: string };
      if (from !== this.#id) listener(news);
    });
  }

  /** Tells all the others. */
  tell(news: News): void {
    this.news.tell(JSON.stringify({ from: this.#id, ...news })).catch(console.error);
  }

  get online(): readonly string[] {
    return this.#onlineElsewhere;
  }

  /** The rooms of all processes that anybody may join, as pages list them. */
  async list(): Promise<object[]> {
    const rows = await this.database.query<{ listed: string }>(
      "select listed from rooms where listed is not null order by players desc, code limit $1",
      [MOST_LISTED],
    );
    return rows.map(({ listed }) => JSON.parse(listed));
  }

  /**
   * Follows a wish to join that leads to no room here: to a line into the process
   * that has the room, else back here, perhaps with the right to open a room again
   * whose process is gone.
   */
  async seek(pilot: Pilot, wish: Message<"join">): Promise<WebSocket | Message<"join">> {
    await this.#isOpen;
    const seat = readSeat(wish.reconnectToken, pilot.id, this.key, Date.now());
    const code = wish.quick ? seat?.code : wish.room;
    if (code) {
      const isBack = seat?.code === code;
      let room = await this.#find(code);
      if (!room && !isBack) {
        await setTimeout(2 * ENTER_MS); // a new room is entered by then
        room = await this.#find(code);
      }
      const line = room && (await this.#call(room.address, pilot));
      if (line) return line;
      if (isBack && (room || !wish.quick)) {
        if (await this.#claim(code, room?.id)) return { ...wish, room: code, quick: false };
        return this.seek(pilot, wish); // another process was quicker
      }
    }
    if (!wish.quick) return wish;
    const [any] = await this.database.query<{ address: string }>(
      "select address from rooms join processes on id = process where kind = $1 order by players desc limit 1",
      [kindOf(wish)],
    );
    return (any && (await this.#call(any.address, pilot))) ?? wish;
  }

  async #find(code: string): Promise<{ id: string; address: string } | undefined> {
    const [room] = await this.database.query<{ id: string; address: string }>(
      "select id, address from rooms join processes on id = process where code = $1",
      [code],
    );
    return room;
  }

  /** The pilot for whom another process asks; nothing for a page. */
  pilotOf({ headers }: IncomingMessage): Pilot | undefined {
    const call = readSigned<Pilot & { at: number }>(String(headers[PILOT]), this.key);
    return call && Date.now() - call.at < CALL_MS ? { id: call.id, name: call.name } : undefined;
  }

  #call(address: string, pilot: Pilot): Promise<WebSocket | undefined> {
    if (address === this.#address) return Promise.resolve(undefined); // an earlier process had it
    const headers = { [PILOT]: sign({ ...pilot, at: Date.now() }, this.key) };
    const socket = new WebSocket(address, { headers, handshakeTimeout: PATIENCE_MS, perMessageDeflate: false });
    return new Promise((resolve) => {
      socket.once("open", () => resolve(socket));
      socket.on("error", () => resolve(undefined));
    });
  }

  /** Enters a room as this process's own, unless another one than `gone` has it. */
  async #claim(code: string, gone = ""): Promise<boolean> {
    const claimed = await this.database.query(
      `insert into rooms (code, process) values ($1, $2)
        on conflict (code) do update set process = excluded.process where rooms.process = $3 returning code`,
      [code, this.#id, gone],
    );
    return claimed.length > 0;
  }

  async #beat(): Promise<void> {
    const { query } = this.database;
    await query(
      `insert into processes (id, address, heard_at, online) values ($1, $2, ${NOW}, $3)
        on conflict (id) do update set heard_at = excluded.heard_at, online = excluded.online`,
      [this.#id, this.#address, JSON.stringify([...this.#here.online()])],
    );
    await query(`delete from processes where heard_at < ${NOW} - $1`, [GONE_MS]);
    const others = await query<{ online: string }>("select online from processes where id <> $1", [this.#id]);
    this.#onlineElsewhere = others.flatMap(({ online }) => JSON.parse(online));
    // The others may have taken this process for gone: all its rooms are entered anew.
    for (const code of this.#entered.keys()) this.#entered.set(code, "");
  }

  async #enter(): Promise<void> {
    const before = this.#entered;
    const rooms = this.#here.entries();
    this.#entered = new Map(rooms.map((room) => [room.code, JSON.stringify(room)]));
    for (const { code, kind, players, listed } of rooms) {
      if (before.get(code) === this.#entered.get(code)) continue;
      await this.database.query(
        `insert into rooms (code, process, kind, players, listed) values ($1, $2, $3, $4, $5)
          on conflict (code) do update set kind = excluded.kind, players = excluded.players, listed = excluded.listed
            where rooms.process = excluded.process`,
        [code, this.#id, kind, players, listed ? JSON.stringify(listed) : null],
      );
    }
    for (const code of before.keys()) {
      if (this.#entered.has(code)) continue;
      await this.database.query("delete from rooms where code = $1 and process = $2", [code, this.#id]);
    }
  }
}
