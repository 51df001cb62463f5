/** Target choice under its public name, for the screens and the console. */
import { publish } from "../core/services";
import { setAim, shootingPrefs } from "./shooting-prefs";
import { incomingMap } from "./target-choice";
import { priorityBonus } from "./target-score";

publish("virizaTargetingV2", { version: "1.3.1", prefs: shootingPrefs, incomingMap, setAim, priorityBonus });
