/**
 * Creates, hashes and compares passwords, tokens and keys. Nothing that proves who a pilot is may be stored as plain
 * text.
 */
import { createHash, createHmac, randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";
import type { Database } from "./database.ts";
import { type Caller, Queue } from "./queue.ts";

const scryptHash = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);
const COST = { N: 2 ** 15, r: 8, p: 1 };
const KEY_BYTES = 32;
/**
 * Hashing takes place in Node's four threads, which also read the page's files, so two of them are left for those. A
 * hash takes about 0.1 s, and the page gives up after eight seconds.
 */
const hashing = new Queue(2, 150);

/** Returns a random text that can't be guessed. */
export function newSecret(): string {
  return randomBytes(32).toString("base64url");
}

/**
 * Returns one of the service's own keys, creating it on first use. It is the same in all processes and after a restart.
 */
export async function storedKey({ query }: Database, name: string): Promise<string> {
  await query("insert into keys values ($1, $2) on conflict (name) do nothing", [name, newSecret()]);
  const [row] = await query<{ value: string }>("select value from keys where name = $1", [name]);
  return (row as { value: string }).value;
}

/** The hash under which a token or key is stored. They are random, so a fast hash is enough. */
export function hashSecret(secret: string): string {
  return createHash("sha256").update(secret).digest("base64url");
}

/** Compares in constant time. */
function sameSecret(a: string, b: string): boolean {
  return timingSafeEqual(createHash("sha256").update(a).digest(), createHash("sha256").update(b).digest());
}

const signatureOf = (text: string, key: string) => createHmac("sha256", key).update(text).digest("base64url");

/**
 * Turns a value into a signed text, so that it can be trusted when a page sends it back. The value itself is readable.
 */
export function sign(value: object, key: string): string {
  const text = Buffer.from(JSON.stringify(value)).toString("base64url");
  return `${text}.${signatureOf(text, key)}`;
}

/** Returns the value if its signature is valid. */
export function readSigned<Value>(signed: string, key: string): Value | undefined {
  const [text = "", signature = ""] = signed.split(".");
  if (!sameSecret(signature, signatureOf(text, key))) return undefined;
  return JSON.parse(Buffer.from(text, "base64url").toString());
}

function derive(password: string, salt: Buffer, cost: ScryptOptions, call: Caller): Promise<Buffer> {
  const options = { ...cost, maxmem: 256 * (cost.N ?? 1) * (cost.r ?? 1) };
  return hashing.run(call, () => scryptHash(password.normalize("NFKC"), salt, KEY_BYTES, options));
}

/** A slow, salted hash. It contains its own cost parameters, so that they can be raised later. */
export async function hashPassword(password: string, call: Caller): Promise<string> {
  const salt = randomBytes(16);
  const key = await derive(password, salt, COST, call);
  return ["scrypt", COST.N, COST.r, COST.p, salt.toString("base64url"), key.toString("base64url")].join("$");
}

/** Takes equally long if there is no hash, so that the time doesn't reveal which names exist. */
export async function checkPassword(password: string, call: Caller, hash?: string | null): Promise<boolean> {
  const [, N, r, p, salt = "", key = ""] = (hash ?? `scrypt$${COST.N}$${COST.r}$${COST.p}$AAAA$`).split("$");
  const cost = { N: Number(N), r: Number(r), p: Number(p) };
  const given = await derive(password, Buffer.from(salt, "base64url"), cost, call);
  const expected = Buffer.from(key, "base64url");
  return expected.length === given.length && timingSafeEqual(expected, given);
}
