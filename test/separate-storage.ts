/**
 * Gives each page test its own empty local storage. Otherwise tests would share their settings, because they run in
 * tabs of the same browser.
 */
Object.defineProperty(window, "localStorage", { value: window.sessionStorage });
localStorage.clear();
