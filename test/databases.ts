/** Runs service tests with each supported database, new and empty: `describe.each(DATABASES)`. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { DatabaseOptions } from "../service/database.ts";
import { emptyPostgres } from "./postgres.ts";

export interface TestDatabase extends DatabaseOptions {
  /**
   * Whoever creates a database must call this at the end, or its data stays behind.
   */
  remove(): Promise<void>;
}

/**
 * Each call gets a folder of its own, so tests can't see each other's data.
 */
async function newSqlite(): Promise<TestDatabase> {
  const dataDir = mkdtempSync(join(tmpdir(), "kalvion-service-"));
  return { dataDir, remove: async () => rmSync(dataDir, { recursive: true }) };
}

async function newPostgres(): Promise<TestDatabase> {
  const { address, remove } = await emptyPostgres();
  return { dataDir: "", database: address, remove };
}

/**
 * Holds functions instead of databases, so nothing is created until a test asks for it.
 */
export const DATABASES: [name: string, create: () => Promise<TestDatabase>][] = [
  ["SQLite", newSqlite],
  ["PostgreSQL", newPostgres],
];
