/** What kind of device the game runs on, and CSS variables for its screen size. */

interface RuntimeProfile {
  isAndroid: boolean;
  isTouch: boolean;
  /** The page runs in the Android app. */
  isNativeApp: boolean;
  /** Android, or any small touch screen, including small touch laptops. */
  isMobile: boolean;
  /** A handheld device. The game reduces its graphics there. */
  isPhone: boolean;
}

/** What the profile depends on. Tests pass their own values. */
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

/** The profile of this device. Set at start-up. */
export const runtimeProfile: RuntimeProfile = {
  isAndroid: false,
  isTouch: false,
  isNativeApp: false,
  isMobile: false,
  isPhone: false,
};

/** Sets the CSS classes and variables for this device. */
export function applyRuntimeProfile(profile: RuntimeProfile): void {
  const { classList } = document.documentElement;
  classList.toggle("is-android", profile.isAndroid);
  classList.toggle("is-desktop", !profile.isAndroid);
  classList.toggle("is-touch", profile.isTouch);
  classList.toggle("is-native-app", profile.isNativeApp);
  updateAppViewportVars();
}

/** The viewport in whole pixels. At least 1, even while the page is hidden. */
export function getViewportSize(): { width: number; height: number } {
  const root = document.documentElement;
  const view = window.visualViewport;
  return {
    width: Math.max(1, Math.floor(window.innerWidth || root.clientWidth || view?.width || 1)),
    height: Math.max(1, Math.floor(window.innerHeight || root.clientHeight || view?.height || 1)),
  };
}

/** How much the interface is enlarged on large screens: 1 up to 1600 × 900, at most 2.2. */
export function displayUiScale(width: number, height: number): number {
  return Math.min(2.2, Math.max(1, Math.min(width / 1600, height / 900)));
}

/**
 * Sets CSS variables for the viewport size and the interface scale. Style sheets use them instead of vw and vh inside
 * zoomed elements, because WebKit doesn't zoom those units, while other browsers do.
 */
export function updateAppViewportVars(): void {
  const { width, height } = getViewportSize();
  const { style, classList } = document.documentElement;
  const scale = displayUiScale(width, height);
  style.setProperty("--app-width", `${width}px`);
  style.setProperty("--app-height", `${height}px`);
  style.setProperty("--meteor-display-ui-scale", String(scale));
  // Menus scale in steps of 5 %.
  const menuScale = Math.round(scale * 20) / 20;
  style.setProperty("--dv-ui-scale", String(menuScale));
  classList.toggle("dv-ui-scaled", menuScale > 1.01);
}
