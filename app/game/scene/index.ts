/** The world that is drawn: lights, deck, sky, models, quality. Importing this registers its modules, one a line. */
import "./quality";
import "./disposal";
import "./live-caps";
import "./asset-files";
import "./meteor-bumps";
import "./models";
import "./lights";
import "./sky";
import "./stars";
import "./shield-dome";
import "./world";
import "./plain-deck";
import "./living-space";
import "./reflections";
import "./sector-mood";
