/** Whether a pilot is signed in. */
import { services } from "../services";

/** Without the online room there is nobody to sign in with, and the game plays all the same. */
export function isSignedIn(): boolean {
  return services.virizaOnlineProfile?.authenticated() ?? true;
}
