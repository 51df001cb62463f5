/** Whether this page load is the device's very first: its newcomer is not asked for anything. */
import { tabStorageGet, tabStorageSet } from "./storage";

const KEY = "virizaFreshDevice";

export const isFreshDevice = () => tabStorageGet(KEY) === "1";
export const markFreshDevice = () => tabStorageSet(KEY, "1");
