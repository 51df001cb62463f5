/** The online service: everything under `/api/`, for the production server, the development server and the tests. */
import type { Server } from "node:http";
import { createRouter } from "./router.ts";
import { healthRoutes } from "./routes/health.ts";

export interface ServiceOptions {
  /** The folder that the service keeps its data in. */
  dataDir: string;
}

export function createService(_options: ServiceOptions) {
  return {
    /** Answers a request under `/api/`; false for all others, which it leaves alone. */
    handle: createRouter([healthRoutes()]),
    /** Joins a server, for what is no plain request. */
    attach(_server: Server): void {},
    async close(): Promise<void> {},
  };
}
