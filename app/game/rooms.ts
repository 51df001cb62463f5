/**
 * All rooms of the game: every file in them is imported, and so registers what it adds.
 * To lie in a room is enough; nothing runs before start-up.
 */
import.meta.glob(["./*/**/*.ts", "!./**/*.test.ts"], { eager: true });
