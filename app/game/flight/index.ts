/** Keys, handling, dash and the camera. Importing this registers its modules, one a line. */
import "./carrier-camera";
import "./ship-motion";
import "./dash";
import "./perfect-dodge";
import "./dodge-feedback";
import "./flight-step";
import "./flight-service";
import "./controls/awaited-controls";
import "./controls/controls";
