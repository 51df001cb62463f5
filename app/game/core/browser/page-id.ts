/** Tells this page load from all others, on this device and elsewhere. */

/** A page that is not served securely has no `randomUUID`. */
export const PAGE_ID: string =
  globalThis.crypto?.randomUUID?.() ?? `dv-${Date.now()}-${Math.random().toString(36).slice(2)}`;
