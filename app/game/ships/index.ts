/** The nine hulls and how they move to the eye. Importing this registers its modules, one a line. */
import "./flight-attitude";
import "./engine-glow";
import "./player-ship";
import "./ship-frame";
import "./hull-service";
import "./model-copies";
import "./ability-state";
