/** The command deck and what the pilot does there. Importing this registers its modules, one a line. */
import "./carrier-in-view";
import "./deck";
import "./enter-key";
import "./gameplay-settings";
import "./purchases";
import "./question";
import "./quests";
import "./screens";
import "./sector-accent";
import "./sign-in";
