/**
 * Colours are working values without conversion, as the game's numbers were
 * chosen. This must run before the first colour is made, so the page imports
 * it first.
 */
import { ColorManagement } from "three";

ColorManagement.enabled = false;
