/** The nine hulls and how they move to the eye. Importing this registers its modules, one a line. */
export {};
