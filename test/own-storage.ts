/**
 * Each page test is a device of its own. Without this, what one stores would be another's settings: they run side by side
 * in one browser, like tabs of the game, and one after another in the same tab.
 */
Object.defineProperty(window, "localStorage", { value: window.sessionStorage });
localStorage.clear();
