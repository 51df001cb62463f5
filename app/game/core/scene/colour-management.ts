/**
 * Turns off Three.js's colour conversion, as the game's colours were chosen without it. Import this before anything
 * creates a colour.
 */
import { ColorManagement } from "three";

ColorManagement.enabled = false;
