/**
 * Starts the server with the settings of the environment: `PORT`, `HOST`, `KALVION_DATA`,
 * `KALVION_DATABASE`, `KALVION_ADDRESS`, where other processes of the service reach this one,
 * `KALVION_PROXIES`, the proxies whose `x-forwarded-for` is believed, `KALVION_OWNERS`, the names of the
 * owner's pilots, whose play counts nowhere, and `KALVION_Y8`, where Y8 tells whose access token one is.
 */
import { startServer } from "./server.ts";
import { checkWithY8 } from "./y8.ts";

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
    askY8: checkWithY8(process.env.KALVION_Y8),
  });
  console.log(`Kalvion is ready: ${address}`);
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE") throw error;
  console.error(`Port ${port} is taken. Set PORT to another one.`);
  process.exitCode = 1;
}
