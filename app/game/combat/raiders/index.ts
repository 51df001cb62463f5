/** Raiders: how they come, look, fly, fire and help each other. Importing this registers its modules, one a line. */
import "./traits";
import "./look";
import "./arrival";
import "./jump-in";
import "./moving-parts";
import "./role-labels";
import "./flight";
import "./hit-reaction";
import "./role-actions";
import "./shots";
import "./step";
import "./wrecks";
