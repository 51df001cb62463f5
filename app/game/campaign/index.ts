/** The 51 sectors as a map. Importing this registers its modules, one a line. */
export {};
