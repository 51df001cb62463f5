/** The command deck and what the pilot does there. Importing this registers its modules, one a line. */
import "./purchases";
import "./question";
import "./quests";
