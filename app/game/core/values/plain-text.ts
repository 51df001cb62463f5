/** Line breaks, invisible characters, and those that change the writing direction. */
const UNWANTED = /[\s\p{Cc}\p{Cs}\p{Zl}\p{Zp}\u202a-\u202e\u2066-\u2069]+/gu;

/** Makes text from players safe to show on one line. The page and the online service both use this. */
export function plainText(text: string): string {
  return text.replace(UNWANTED, " ").trim();
}
