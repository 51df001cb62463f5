/**
 * Starts the server with the settings of the environment: `PORT`, `HOST`, `KALVION_DATA`,
 * `KALVION_DATABASE`, `KALVION_ADDRESS`, where other processes of the service reach this one,
 * `KALVION_PROXIES`, the proxies whose `x-forwarded-for` is believed, and `KALVION_OWNERS`, the names of the
 * owner's pilots, whose play counts nowhere.
 */
import { startServer } from "./server.ts";

const port = Number(process.env.PORT || 8787);

try {
  const { address } = await startServer({
    port,
    host: process.env.HOST || "127.0.0.1",
    dataDir: process.env.KALVION_DATA || ".data",
    database: process.env.KALVION_DATABASE,
    address: process.env.KALVION_ADDRESS,
    proxies: process.env.KALVION_PROXIES,
    owners: process.env.KALVION_OWNERS,
  });
  console.log(`Kalvion is ready: ${address}`);
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE") throw error;
  console.error(`Port ${port} is taken. Set PORT to another one.`);
  process.exitCode = 1;
}
