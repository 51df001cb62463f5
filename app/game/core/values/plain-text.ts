/** Line breaks, control characters, and those that change the writing direction. */
const UNWANTED = /[\s\p{Cc}\p{Cs}\p{Zl}\p{Zp}\u202a-\u202e\u2066-\u2069]+/gu;
/** Characters that take no room or are blank. Emoji and some scripts need three of them. */
const INVISIBLE = /(?!\u200c|\u200d|\ufe0f)[\p{Default_Ignorable_Code_Point}\u2800\ufff9-\ufffb]/gu;
/** No script needs more than three accents on one letter. Higher piles cover the lines above. */
const STACKED = /(\p{M}{3})\p{M}+/gu;
const VISIBLE = /[^\s\p{M}\u200c\u200d]/u;

/** Makes text from players safe to show on one line. The page and the online service both use this. */
export function plainText(text: string): string {
  const plain = text.normalize("NFC").replace(UNWANTED, " ").replace(INVISIBLE, "").replace(STACKED, "$1").trim();
  return VISIBLE.test(plain) ? plain : "";
}
