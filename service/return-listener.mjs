/** Sends listening sockets back to `listeners.ts`. */
process.on("message", (_, socket) => {
  process.send("", socket, () => socket.close());
});
