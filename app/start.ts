/** The whole game: all its rooms, in a portal's build the portal's adapter, then its start. */
import "./game/core/colour";
import "./game/rooms";
import { startUp } from "./game/core/start-up";

export async function start(): Promise<void> {
  if (import.meta.env.MODE === "crazygames") await import("./game/builds/crazygames-portal/crazygames-portal");
  if (import.meta.env.MODE === "y8") await import("./game/builds/y8-portal/y8-portal");
  startUp();
}
