/**
 * What a portal's build does before anything else: it tells the game which portal this is, and restores a save from the
 * portal's cloud. The portal's adapter is loaded with the game itself (`app/start.ts`). Other builds contain neither.
 */
import { restorePendingSave } from "./crazygames-portal/pending-save";

declare global {
  /** The portal's name, in the CrazyGames build. */
  var __virizaPortal: string | undefined;
  /** True in the Y8 build. */
  var __virizaY8: boolean | undefined;
}

export function preparePortalPage(): void {
  if (import.meta.env.MODE === "y8") globalThis.__virizaY8 = true;
  if (import.meta.env.MODE === "crazygames") {
    globalThis.__virizaPortal = "crazygames";
    restorePendingSave();
  }
}
