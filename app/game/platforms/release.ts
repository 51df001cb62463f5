/** The latest release, as the service describes it, and how its version compares with others. */
import { askService } from "../core/browser/ask-service";

const TIMEOUT_MS = 10_000;

export interface Release {
  version?: string;
  build?: string;
  /** Links to the Android app and to the game on the website. */
  apk?: string;
  play?: string;
}

/** Returns an empty release if the service doesn't respond. The next check tries again. */
export async function fetchRelease(): Promise<Release> {
  try {
    return (await askService<Release | null>("/api/version", { timeoutMs: TIMEOUT_MS })) ?? {};
  } catch {
    return {};
  }
}

const versionParts = (version: string) => version.split(".").map((part) => Number(part) || 0);

/** Whether a version is newer than another one. Missing parts count as 0. */
export function newer(version: string, other: string): boolean {
  const [parts, others] = [versionParts(version), versionParts(other)];
  const length = Math.max(parts.length, others.length);
  const differences = Array.from({ length }, (_, at) => (parts[at] ?? 0) - (others[at] ?? 0));
  return (differences.find((difference) => difference !== 0) ?? 0) > 0;
}

/** Returns the first link that is a valid https address. Relative links start from `page`. */
export function firstSafeLink(page: string, ...links: (string | undefined)[]): string | undefined {
  const valid = links.filter((link) => link && URL.canParse(link, page));
  return valid.map((link = "") => new URL(link, page).href).find((link) => link.startsWith("https://"));
}
