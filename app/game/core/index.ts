/** The core: state, operations, clock, frame loop and start-up. */
import "./awaited";
import "./lookups";
import "./space";
import "./sound-outputs";
import "./viewport";
import "./frame-loop";
import "./init";
