/**
 * All rooms of the game: every file in them is imported, and so registers what it adds.
 * To lie in a room is enough; nothing runs before start-up. Only a portal's adapter is left to that portal's build.
 */
import.meta.glob(["./*/**/*.ts", "!./builds/*-portal/**", "!./**/*.test.ts"], { eager: true });
