/** Page tests run side by side in one browser: what one stores would change another's settings, as in two tabs of the game. */
Object.defineProperty(window, "localStorage", { value: window.sessionStorage });
