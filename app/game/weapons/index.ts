/** The pilot's guns: what they aim at, when they fire, and how their shots fly and hit. */
import "./weapon-identity";
import "./arsenal";
import "./aim";
import "./target-score";
import "./target-choice";
import "./target-pick";
import "./targeting-service";
import "./combat-pressure";
import "./fire-control";
import "./muzzle";
import "./shots";
import "./shot-look";
import "./impact-effects";
