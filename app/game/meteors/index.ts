/** What falls on the deck. Importing this registers its modules, one a line. */
export {};
