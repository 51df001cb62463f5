/** Passwords, tokens and keys: how they are made, kept and compared. What proves who a pilot is, is never stored in the clear. */
import { createHash, createHmac, randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import type { Database } from "./database.ts";

const COST = { N: 2 ** 15, r: 8, p: 1 };
const KEY_BYTES = 32;

/** A text that nobody can guess. */
export function newSecret(): string {
  return randomBytes(32).toString("base64url");
}

/** A secret of the service's own, the same after a restart and in all its processes. */
export async function keptKey({ query }: Database, name: string): Promise<string> {
  await query("insert into keys values ($1, $2) on conflict (name) do nothing", [name, newSecret()]);
  const [row] = await query<{ value: string }>("select value from keys where name = $1", [name]);
  return (row as { value: string }).value;
}

/** What is kept of a token or key. These are random throughout, so a fast hash is enough. */
export function hashSecret(secret: string): string {
  return createHash("sha256").update(secret).digest("base64url");
}

/** Compares in constant time. */
function sameSecret(a: string, b: string): boolean {
  return timingSafeEqual(createHash("sha256").update(a).digest(), createHash("sha256").update(b).digest());
}

const signatureOf = (text: string, key: string) => createHmac("sha256", key).update(text).digest("base64url");

/** Writes a value down so that it can be believed when it comes back from outside. It can be read there. */
export function sign(value: object, key: string): string {
  const text = Buffer.from(JSON.stringify(value)).toString("base64url");
  return `${text}.${signatureOf(text, key)}`;
}

/** The value, if the text was signed with the key. */
export function readSigned<Value>(signed: string, key: string): Value | undefined {
  const [text = "", signature = ""] = signed.split(".");
  if (!sameSecret(signature, signatureOf(text, key))) return undefined;
  return JSON.parse(Buffer.from(text, "base64url").toString());
}

function derive(password: string, salt: Buffer, cost: ScryptOptions): Promise<Buffer> {
  const options = { ...cost, maxmem: 256 * (cost.N ?? 1) * (cost.r ?? 1) };
  return new Promise((resolve, reject) => {
    scrypt(password.normalize("NFKC"), salt, KEY_BYTES, options, (error, key) =>
      error ? reject(error) : resolve(key),
    );
  });
}

/** Slow and salted. The cost stands in the text, so that it can rise later. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  const key = await derive(password, salt, COST);
  return ["scrypt", COST.N, COST.r, COST.p, salt.toString("base64url"), key.toString("base64url")].join("$");
}

/** Takes as long without a hash as with one, so that nobody learns which names exist. */
export async function checkPassword(password: string, hash?: string | null): Promise<boolean> {
  const [, N, r, p, salt = "", key = ""] = (hash ?? `scrypt$${COST.N}$${COST.r}$${COST.p}$AAAA$`).split("$");
  const given = await derive(password, Buffer.from(salt, "base64url"), { N: Number(N), r: Number(r), p: Number(p) });
  const kept = Buffer.from(key, "base64url");
  return kept.length === given.length && timingSafeEqual(kept, given);
}
