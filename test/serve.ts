/** Starts one server with the built page and the online service for all journeys. */
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { TestProject } from "vitest/node";
import { startServer } from "../service/server.ts";

declare module "vitest" {
  interface ProvidedContext {
    address: string;
  }
}

export default async function serve(project: TestProject) {
  const dataDir = await mkdtemp(join(tmpdir(), "kalvion-journeys-"));
  const server = await startServer({ port: 0, dataDir });
  project.provide("address", server.address);
  return async () => {
    await server.close();
    await rm(dataDir, { recursive: true, force: true });
  };
}
