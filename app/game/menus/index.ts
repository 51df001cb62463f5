/** The command deck and every panel on it. Importing this registers its modules, one a line. */
export {};
