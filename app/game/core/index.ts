/** The core: state, operations, clock, frame loop and start-up. */
import "./awaited";
import "./lookups";
import "./space";
import "./viewport";
import "./frame-loop";
import "./init";
