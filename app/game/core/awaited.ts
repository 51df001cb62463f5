/**
 * Operations that the game already calls and that are still to be built. Each
 * has the least body that lets the game run; the real `define` takes its place,
 * and its row leaves.
 */
import { awaited } from "./operations";

declare module "./operations" {
  interface Operations {
    /** Whether others fly over the same deck: one sky and one carrier are everybody's. */
    isInCompany(): boolean;
    /** Whether those are decided on another pilot's page, not here. */
    isGuest(): boolean;
  }
}

awaited("isInCompany", () => false);
awaited("isGuest", () => false);
