/** Tells that the service is up. */
import type { Routes } from "../router.ts";

export function healthRoutes(): Routes {
  return { "GET /api/health": () => ({ ok: true }) };
}
