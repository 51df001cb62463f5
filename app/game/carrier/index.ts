/** The deck that is defended. Importing this registers its modules, one a line. */
import "./carrier-model";
import "./plain-hull";
