/** Access to the browser's storage. It can be blocked or full, so none of these functions throw. */

/** The text stored under a key, or null if there is none. */
export function safeStorageGet(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Stores a text. False if that failed. */
export function safeStorageSet(key: string, text: string): boolean {
  try {
    localStorage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

/** Removes a key. False if that failed. */
export function safeStorageRemove(key: string): boolean {
  try {
    localStorage.removeItem(key);
    return true;
  } catch {
    return false;
  }
}

/** The value of a JSON text, or undefined if it is invalid. */
function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? "");
  } catch {
    return undefined;
  }
}

/** Parses a JSON object. Returns an empty one if the text is missing or invalid. */
export function parseRecord(text: string | null): Record<string, unknown> {
  const value = parse(text);
  return typeof value === "object" && value !== null ? (value as Record<string, unknown>) : {};
}

export const storedRecord = (key: string) => parseRecord(safeStorageGet(key));

/** The strings in a list, without duplicates. Empty if the value isn't a list. */
export function uniqueTexts(value: unknown): string[] {
  return Array.isArray(value) ? [...new Set(value.filter((entry) => typeof entry === "string"))] : [];
}

export const parseTexts = (text: string | null) => uniqueTexts(parse(text));

export const storedTexts = (key: string) => parseTexts(safeStorageGet(key));

/** Like `safeStorageGet`, but for this tab only. The text survives a reload. */
export function tabStorageGet(key: string): string | null {
  try {
    return sessionStorage.getItem(key);
  } catch {
    return null;
  }
}

export function tabStorageSet(key: string, text: string): void {
  try {
    sessionStorage.setItem(key, text);
  } catch {
    // Storage is blocked. After a reload, the text is missing.
  }
}
