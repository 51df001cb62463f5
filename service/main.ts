/** Starts the server with the settings from the environment; `README.md` at the project's root lists them. */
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
