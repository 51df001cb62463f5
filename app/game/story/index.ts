/** The radio, the training, the first steps. Importing this registers its modules, one a line. */
export {};
