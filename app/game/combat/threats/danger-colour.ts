import { DANGER, linearHex } from "../../core/scene/linear-colour";
import { isColorblind } from "../../core/state/settings";

/** For colourblind players, who may see red as nearly black. */
const ORANGE = linearHex(0xff8a00);

/** The colour of mines and of the glow around enemy shots. */
export const dangerGlow = () => (isColorblind() ? ORANGE : DANGER);
