/** Whether this page load is the device's very first: its newcomer is not asked for anything. */
const KEY = "virizaFreshDevice";

export function isFreshDevice(): boolean {
  try {
    return sessionStorage.getItem(KEY) === "1";
  } catch {
    return false;
  }
}

export function markFreshDevice(): void {
  try {
    sessionStorage.setItem(KEY, "1");
  } catch {
    // A blocked store: the newcomer finds the sign-in.
  }
}
