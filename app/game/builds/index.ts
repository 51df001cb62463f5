/** Settings of the game: portals, phones, offline. Importing this registers its modules, one a line. */
export {};
