/**
 * Imports every file of the game, so that each can register its operations, layers and listeners. There is no list to
 * add a new file to. Only the portals' adapters are left out: their own builds import them.
 */
import.meta.glob(["./*/**/*.ts", "!./platforms/*-portal/**", "!./**/*.test.ts"], {
  eager: true,
});
