/** The owner of each sector. Importing this registers its modules, one a line. */
export {};
