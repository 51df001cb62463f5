/** How a run goes from launch to its end. Importing this registers its modules, one a line. */
export {};
