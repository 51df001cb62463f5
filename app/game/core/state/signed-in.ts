import { services } from "../services";

/**
 * Whether a pilot is signed in. Always true in a build without the online features: it can be played without signing
 * in.
 */
export function isSignedIn(): boolean {
  return services.virizaOnlineProfile?.authenticated() ?? true;
}
