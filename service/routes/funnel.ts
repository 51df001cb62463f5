/** Takes the steps of newcomers. The page does not wait for the answer. */
import type { Newcomers } from "../newcomers.ts";
import { fieldsOf, type Routes, textOf } from "../router.ts";

export function funnelRoutes(newcomers: Newcomers): Routes {
  return {
    "POST /api/funnel": ({ body }) => {
      const { platform, step, stage } = fieldsOf(body);
      return newcomers.count(textOf(platform), textOf(step), textOf(stage));
    },
  };
}
