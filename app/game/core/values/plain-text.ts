/** Text from outside on one line, as the page and the online service both take it. */

/** Characters that break the line, turn the writing round or draw nothing. */
const UNSEEN = /[\s\p{Cc}\p{Cs}\p{Zl}\p{Zp}\u202a-\u202e\u2066-\u2069]+/gu;

export function plainText(text: string): string {
  return text.replace(UNSEEN, " ").trim();
}
