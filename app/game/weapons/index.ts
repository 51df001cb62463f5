/** The ten guns and how they aim. Importing this registers its modules, one a line. */
export {};
