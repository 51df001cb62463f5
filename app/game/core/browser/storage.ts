/** Guarded access to the browser's persistent store, which may be blocked, full or missing. */

/** The stored text under a key, or the fallback when there is none or the store fails. */
export function safeStorageGet(key: string, fallback: string | null = null): string | null {
  try {
    return localStorage.getItem(key) ?? fallback;
  } catch {
    return fallback;
  }
}

/** Stores a text; false when the store refused it. */
export function safeStorageSet(key: string, text: string): boolean {
  try {
    localStorage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

/** Removes a key; false when the store failed. */
export function safeStorageRemove(key: string): boolean {
  try {
    localStorage.removeItem(key);
    return true;
  } catch {
    return false;
  }
}

/** What a stored text holds; undefined when it can't be read. */
function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? "");
  } catch {
    return undefined;
  }
}

/** The record that a stored text holds; an empty one when there is none. */
export function parseRecord(text: string | null): Record<string, unknown> {
  const value = parse(text);
  return typeof value === "object" && value !== null ? (value as Record<string, unknown>) : {};
}

export const storedRecord = (key: string) => parseRecord(safeStorageGet(key));

/** The texts of a list, each once; nothing when it is no list. */
export function uniqueTexts(value: unknown): string[] {
  return Array.isArray(value) ? [...new Set(value.filter((entry) => typeof entry === "string"))] : [];
}

export const parseTexts = (text: string | null) => uniqueTexts(parse(text));

export const storedTexts = (key: string) => parseTexts(safeStorageGet(key));

/** The text under a key that lasts as long as the tab, also through a reload; null when there is none. */
export function tabStorageGet(key: string): string | null {
  try {
    return sessionStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Keeps a text for as long as the tab lasts, if the store takes it. */
export function tabStorageSet(key: string, text: string): void {
  try {
    sessionStorage.setItem(key, text);
  } catch {
    // A blocked store: the next load of the page knows nothing of it.
  }
}
