/** The curves that the numbers follow. Importing this registers its modules, one a line. */
export {};
