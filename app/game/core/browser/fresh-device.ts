/** Whether this is the first visit on this device. Then the game starts without asking anything. */
import { tabStorageGet, tabStorageSet } from "./storage";

const KEY = "virizaFreshDevice";

export const isFreshDevice = () => tabStorageGet(KEY) === "1";
export const markFreshDevice = () => tabStorageSet(KEY, "1");
