/** Sends listening sockets back to `listeners.ts`. */
process.on("message", (_, server) => {
  process.send("", server);
  server.close(); // at once, so that it doesn't accept any connection here
});
