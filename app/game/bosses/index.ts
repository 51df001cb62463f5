/** The owner of each sector. Importing this registers its modules, one a line. */
import "./sector-gate";
import "./boss-arrival";
import "./boss-flight";
import "./boss-fight";
import "./boss-end";
import "./entrance";
import "./boss-lights";
import "./phase-looks";
import "./rigs";
import "./volleys";
import "./shot-looks";
