/** The fight: damage to ships and carrier, kills and combo, raiders, mines and anomalies. */
import "./still-in-play";
import "./hit-damage";
import "./enemy-damage";
import "./combo";
import "./ship-damage";
import "./carrier-damage";
import "./health-bar";
import "./raiders";
import "./targets";
import "./leave-field";
import "./fight-step";
import "./kit-model";
import "./deck-mines";
import "./danger-events";
import "./support";
import "./coins";
