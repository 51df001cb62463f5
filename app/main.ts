/** Start-up, from top to bottom: looks, rooms, then the game. */
import "./game/core/colour";
import "./main.css";
import "./game/rooms";
import { startUp } from "./game/core/start-up";

startUp();
