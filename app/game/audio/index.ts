/** Everything that is heard. Importing this registers its modules, one a line. */
export {};
