/** Meteors: how they enter, fall, strike and end. */
import "./meteor-spawn";
import "./meteor-look";
import "./meteor-lights";
import "./meteor-step";
import "./hurt-meteor";
import "./meteor-end";
import "./deck-impact";
import "./meteor-measures";
