/** Responds as long as the service is running. */
import type { Routes } from "../router.ts";

export function healthRoutes(): Routes {
  return { "GET /api/health": () => ({ ok: true }) };
}
