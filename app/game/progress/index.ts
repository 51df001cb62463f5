/** The pilot's record and its keeping. Importing this registers its modules, one a line. */
export {};
