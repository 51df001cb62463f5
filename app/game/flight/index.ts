/** Keys, handling, dash and the camera. Importing this registers its modules, one a line. */
import "./carrier-camera";
