/** Starts the server with the settings from the environment; `README.md` at the project's root lists them. */
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { startServer } from "./server.ts";
import { checkWithY8 } from "./y8.ts";

const port = Number(process.env.PORT || 8787);
const dataDir = process.env.KALVION_DATA || ".data";
const database = process.env.KALVION_DATABASE;

/** Explains an error that the owner can fix. Returns nothing for any other. */
function reasonOf({ code = "", syscall, message }: NodeJS.ErrnoException): string | undefined {
  if (code === "EADDRINUSE") return `Port ${port} is taken. Set PORT to another one.`;
  if (syscall === "listen") return `Port ${port} can't be used: ${message}`;
  if (database) return `The database in KALVION_DATABASE can't be used: ${message}`;
  if (!/^(E[A-Z]+|SQLITE_(READONLY|CANTOPEN|FULL|IOERR)\w*)$/.test(code)) return undefined;
  return `The data folder "${dataDir}" can't be written. Set KALVION_DATA to another one.`;
}

try {
  const { address } = await startServer({
    port,
    host: process.env.HOST || "127.0.0.1",
    dataDir,
    database,
    address: process.env.KALVION_ADDRESS,
    proxies: process.env.KALVION_PROXIES,
    framedBy: process.env.VITE_STOREFRONT_HOSTS,
    owners: process.env.KALVION_OWNERS,
    askY8: checkWithY8(process.env.KALVION_Y8),
  });
  // Frees what loading the code has left behind. Otherwise the heap would grow from there, by more than 10 MB.
  setFlagsFromString("--expose-gc");
  runInNewContext("gc")();
  console.log(`Kalvion is ready: ${address}`);
} catch (error) {
  const reason = reasonOf(error as NodeJS.ErrnoException);
  if (!reason) throw error;
  console.error(reason);
  process.exitCode = 1;
}
