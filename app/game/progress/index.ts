/** The pilot's record and its keeping. Importing this registers its modules, one a line. */
import "./menu-header";
import "./migrations";
import "./pilot-name";
import "./progress-store";
import "./reliability-core";
import "./score-records";
