/**
 * Imports every file of the game, so that each one registers what it adds. To lie in a folder is enough.
 * A portal's adapter is left to that portal's build.
 */
import.meta.glob(["./*/**/*.ts", "!./platforms/*-portal/**", "!./**/*.test.ts"], {
  eager: true,
});
