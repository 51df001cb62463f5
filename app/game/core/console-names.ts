/** The functions that the console, the desktop window and the journeys find by name on the window. The game imports them. */
const exposed: Record<string, unknown> = {};

/** Puts functions under their names on the window once the game starts. */
export function exposeToConsole(functions: Record<string, unknown>): void {
  Object.assign(exposed, functions);
}

export const consoleNames: Readonly<Record<string, unknown>> = exposed;
