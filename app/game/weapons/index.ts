/** The pilot's guns: what they aim at, when they fire, and how their shots fly and hit. */
import "./shots";
import "./weapon-identity";
