/** What is read in flight. Importing this registers its modules, one a line. */
import "./boss-banner";
import "./cockpit";
import "./presentation";
import "./reticle";
import "./toasts";
