/** The way through the campaign. Importing this registers its modules, one a line. */
import "./launch";
import "./map-progress";
