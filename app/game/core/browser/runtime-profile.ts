/** What kind of device the game runs on, found once at start-up, and the viewport's size for the style sheets. */

export interface RuntimeProfile {
  isAndroid: boolean;
  isTouch: boolean;
  /** The page runs inside the Android wrapper. */
  isNativeApp: boolean;
  isMobile: boolean;
  /** It lies in the hand, whoever made it, and draws what a phone can bear. */
  isPhone: boolean;
}

/** What the profile is read from; the page's own values by default. */
export interface DeviceFacts {
  userAgent: string;
  coarsePointer: boolean;
  touchPoints: number;
  width: number;
  height: number;
  protocol: string;
  nativeBridge: boolean;
}

function pageFacts(): DeviceFacts {
  return {
    userAgent: navigator.userAgent,
    coarsePointer: matchMedia("(pointer: coarse)").matches,
    touchPoints: navigator.maxTouchPoints ?? 0,
    width: window.innerWidth,
    height: window.innerHeight,
    protocol: location.protocol,
    nativeBridge: "virizaNativeApp" in window,
  };
}

/** Sorts the device; a touch laptop counts as desktop and as touch at once. */
export function detectRuntimeProfile(facts: DeviceFacts = pageFacts()): RuntimeProfile {
  const isAndroid = /android/i.test(facts.userAgent);
  const isTouch = facts.coarsePointer || facts.touchPoints > 0;
  const isSmall = Math.min(facts.width, facts.height) < 820;
  return {
    isAndroid,
    isTouch,
    isNativeApp: facts.nativeBridge || facts.protocol === "kalvion-app:" || (isAndroid && facts.protocol === "https:"),
    isMobile: isAndroid || (isTouch && isSmall),
    isPhone: isAndroid || (facts.coarsePointer && isSmall),
  };
}

/** The profile of this device; filled by start-up and read-only afterwards. */
export const runtimeProfile: RuntimeProfile = {
  isAndroid: false,
  isTouch: false,
  isNativeApp: false,
  isMobile: false,
  isPhone: false,
};

/** Marks the page with the device's kind. */
export function applyRuntimeProfile(profile: RuntimeProfile): void {
  const { classList } = document.documentElement;
  classList.toggle("is-android", profile.isAndroid);
  classList.toggle("is-desktop", !profile.isAndroid);
  classList.toggle("is-touch", profile.isTouch);
  classList.toggle("is-native-app", profile.isNativeApp);
  updateAppViewportVars();
}

/** The viewport in whole pixels, never 0, even while the page is hidden. */
export function getViewportSize(): { width: number; height: number } {
  const root = document.documentElement;
  const view = window.visualViewport;
  return {
    width: Math.max(1, Math.floor(window.innerWidth || root.clientWidth || view?.width || 1)),
    height: Math.max(1, Math.floor(window.innerHeight || root.clientHeight || view?.height || 1)),
  };
}

/** How much larger the interface is drawn on a large screen: 1 up to 1600 × 900, at most 2.2. */
export function displayUiScale(width: number, height: number): number {
  return Math.min(2.2, Math.max(1, Math.min(width / 1600, height / 900)));
}

/**
 * Writes the viewport's size and the interface scale to the style sheets. Inside what is zoomed they reckon with this size
 * and not with vw and vh: WebKit leaves those as they are, other engines zoom them too.
 */
export function updateAppViewportVars(): void {
  const { width, height } = getViewportSize();
  const { style, classList } = document.documentElement;
  const scale = displayUiScale(width, height);
  style.setProperty("--app-width", `${width}px`);
  style.setProperty("--app-height", `${height}px`);
  style.setProperty("--meteor-display-ui-scale", String(scale));
  // The menus grow in steps of a twentieth.
  const menuScale = Math.round(scale * 20) / 20;
  style.setProperty("--dv-ui-scale", String(menuScale));
  classList.toggle("dv-ui-scaled", menuScale > 1.01);
}
