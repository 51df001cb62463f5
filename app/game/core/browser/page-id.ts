/** A unique id for this page load. Without https there is no `randomUUID`. */
export const PAGE_ID: string =
  globalThis.crypto?.randomUUID?.() ?? `dv-${Date.now()}-${Math.random().toString(36).slice(2)}`;
