/** Loads all modules of the game, including the portal's adapter in a portal build, and starts it. */
import "./game/core/scene/colour-management";
import "./game/all-files";
import { startUp } from "./game/start-up";

export async function start(): Promise<void> {
  if (import.meta.env.MODE === "crazygames") await import("./game/platforms/crazygames-portal/crazygames-portal");
  if (import.meta.env.MODE === "y8") await import("./game/platforms/y8-portal/y8-portal");
  startUp();
}
