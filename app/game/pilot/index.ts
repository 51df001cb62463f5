/** What the pilot learns and earns between runs. Importing this registers its modules, one a line. */
export {};
