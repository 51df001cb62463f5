/** Targets, shots, hits, damage, kills. Importing this registers its modules, one a line. */
export {};
