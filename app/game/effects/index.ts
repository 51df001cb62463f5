/** Light, fire and numbers over the fight. Importing this registers its modules, one a line. */
import "./shared-looks";
import "./particles";
import "./emitters";
import "./shards";
import "./ambient-effects";
import "./hit-flash";
import "./damage-numbers";
import "./effect-step";
import "./shot-batch";
import "./bloom";
import "./frame-budget";
import "./effects-level";
import "./steady-shaders";
import "./screen-flash";
import "./frame-timing";
import "./frame-rate-panel";
