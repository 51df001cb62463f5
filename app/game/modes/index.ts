/** Daily, weekly and endless runs. Importing this registers its modules, one a line. */
export {};
