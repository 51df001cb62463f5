/** Apple's devices, by what their browsers say of themselves. */

export interface AppleBrowser {
  /** An iPhone, an iPod or an iPad. */
  ios: boolean;
  ipad: boolean;
  macSafari: boolean;
}

/** What other browsers on a Mac say of themselves, beside "Safari". */
const OTHER_BROWSERS = /chrome|chromium|crios|edg|firefox|fxios|opr/i;

/** An iPad says that it is a Mac, but no Mac has a screen to touch. */
export function appleBrowser(userAgent: string, touchPoints: number): AppleBrowser {
  const isMac = /macintosh/i.test(userAgent);
  const ipad = /ipad/i.test(userAgent) || (isMac && touchPoints > 1);
  const ios = ipad || /iphone|ipod/i.test(userAgent);
  return { ipad, ios, macSafari: !ios && isMac && /safari/i.test(userAgent) && !OTHER_BROWSERS.test(userAgent) };
}
