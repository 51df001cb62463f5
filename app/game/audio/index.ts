/** Everything that is heard. Importing this registers its modules, one a line. */
import "./context";
import "./buses";
import "./audio-console";
import "./sound-files";
import "./plain-sounds";
import "./interface-sounds";
import "./combat-sounds";
import "./mine-sounds";
import "./soundtrack";
import "./engine-sound";
import "./thruster-burst";
import "./dash-sound";
import "./weapon-shots";
import "./shots-in-flight";
import "./weapon-previews";
