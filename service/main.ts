/** Starts the server with the settings from the environment; `README.md` at the project's root lists them. */
import { startServer } from "./server.ts";
import { WrongSetting } from "./wrong-setting.ts";
import { checkWithY8 } from "./y8.ts";

function portOf(setting = "8787"): number {
  const port = Number(setting);
  if (Number.isInteger(port) && port >= 0 && port < 65_536) return port;
  throw new WrongSetting(`PORT must be a number up to 65535, not "${setting}".`);
}

/** Where the other processes of the service find this one. */
function clusterAddressOf(setting?: string): string | undefined {
  if (!setting || /^wss?:\/\//.test(setting)) return setting || undefined;
  throw new WrongSetting(`KALVION_ADDRESS must begin with "ws://", not "${setting}".`);
}

try {
  const { address } = await startServer({
    port: portOf(process.env.PORT || undefined),
    host: process.env.HOST || "127.0.0.1",
    dataDir: process.env.KALVION_DATA || ".data",
    database: process.env.KALVION_DATABASE,
    address: clusterAddressOf(process.env.KALVION_ADDRESS),
    proxies: process.env.KALVION_PROXIES,
    framedBy: process.env.VITE_STOREFRONT_HOSTS,
    owners: process.env.KALVION_OWNERS,
    askY8: checkWithY8(process.env.KALVION_Y8),
  });
  console.log(`Kalvion is ready: ${address}`);
} catch (error) {
  if (!(error instanceof WrongSetting)) throw error;
  console.error(error.message);
  process.exitCode = 1;
}
