/** What the service tells of the newest release, and how it compares with this page. */
import { askService } from "../core/browser/ask-service";

const ANSWER_MS = 10_000;

export interface Release {
  version?: string;
  build?: string;
  /** Where the app for Android and the website's game are. */
  apk?: string;
  play?: string;
}

/** Nothing is known where the service has no answer; the next time it may have one. */
export async function askRelease(): Promise<Release> {
  try {
    return (await askService<Release | null>("/api/version", { timeoutMs: ANSWER_MS })) ?? {};
  } catch {
    return {};
  }
}

const partsOf = (version: string) => version.split(".").map((part) => Number(part) || 0);

/** Whether a version is newer than another. What it lacks counts as 0. */
export function newer(version: string, other: string): boolean {
  const [parts, others] = [partsOf(version), partsOf(other)];
  const length = Math.max(parts.length, others.length);
  const differences = Array.from({ length }, (_, at) => (parts[at] ?? 0) - (others[at] ?? 0));
  return (differences.find((difference) => difference !== 0) ?? 0) > 0;
}

/** The first address that is safe to open, seen from a page. */
export function safeLink(page: string, ...links: (string | undefined)[]): string | undefined {
  const known = links.filter((link) => link && URL.canParse(link, page));
  return known.map((link = "") => new URL(link, page).href).find((link) => link.startsWith("https://"));
}
