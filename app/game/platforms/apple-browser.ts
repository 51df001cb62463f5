/** Recognizes Apple devices by their browser's user agent. */

export interface AppleBrowser {
  /** An iPhone, an iPod or an iPad. */
  ios: boolean;
  ipad: boolean;
  macSafari: boolean;
}

/** Other browsers on a Mac also contain "Safari" in their user agent, but these words as well. */
const OTHER_BROWSERS = /chrome|chromium|crios|edg|firefox|fxios|opr/i;

/** An iPad's browser claims to run on a Mac, but no Mac has a touch screen. */
export function appleBrowser(userAgent: string, touchPoints: number): AppleBrowser {
  const isMac = /macintosh/i.test(userAgent);
  const ipad = /ipad/i.test(userAgent) || (isMac && touchPoints > 1);
  const ios = ipad || /iphone|ipod/i.test(userAgent);
  return { ipad, ios, macSafari: !ios && isMac && /safari/i.test(userAgent) && !OTHER_BROWSERS.test(userAgent) };
}
