/**
 * What a portal's page does before anything of the game runs: it says where the game is, and puts in place what has come
 * from the pilot's other device. The portal's adapter comes with the game itself (start.ts). Neither is in another build.
 */
import { putSaveInPlace } from "./crazygames-portal/handed-save";

declare global {
  /** The portal's name, in the CrazyGames build. */
  var __virizaPortal: string | undefined;
  /** True in the Y8 build. */
  var __virizaY8: boolean | undefined;
}

export function openPortalPage(): void {
  if (import.meta.env.MODE === "y8") globalThis.__virizaY8 = true;
  if (import.meta.env.MODE === "crazygames") {
    globalThis.__virizaPortal = "crazygames";
    putSaveInPlace();
  }
}
