/** Light, fire and numbers over the fight. Importing this registers its modules, one a line. */
import "./shared-looks";
