/** Functions that are also on the window, for the console, the desktop window's self-check and the browser tests. */
const exposed: Record<string, unknown> = {};

/**
 * Puts functions on the window when the game starts. The console keeps finding them under these names, so when you
 * rename a function, write `exposeToConsole({ oldName: newName })`. Game code imports the function instead.
 */
export function exposeToConsole(functions: Record<string, unknown>): void {
  Object.assign(exposed, functions);
}

export const consoleNames: Readonly<Record<string, unknown>> = exposed;
