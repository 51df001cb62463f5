/** The whole game: all its rooms, then its start. */
import "./game/core/colour";
import "./game/rooms";
import { startUp } from "./game/core/start-up";

startUp();
