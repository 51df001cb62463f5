/*
 * Checks which addresses follow from the page's location, with stubbed globals in place of a
 * browser.
 */
import { expect, test, vi } from "vitest";
import { publicAddress, serviceRoot } from "./service-address";

// "notastorefront" has no dot before the storefront's name, so it counts as its own server. The
// last field is trimmed, and its scheme becomes https.
test.each([
  ["http://localhost:8787/", "", "http://localhost:8787"],
  ["https://pilot.storefront.example/", "", "https://kalvion.example"],
  ["https://notastorefront.example/", "", "https://notastorefront.example"],
  ["kalvion-app://game/", "", "https://kalvion.example"],
  ["https://pilot.storefront.example/", " WSS://own.example/ ", "https://own.example"],
])("a page at %s with '%s' in the server field uses %s", (page, value, root) => {
  vi.stubGlobal("location", new URL(page));
  vi.stubGlobal("document", { getElementById: () => ({ value }) });
  expect(serviceRoot()).toBe(root);
});

test("a shared link leads to where the game was opened, and the desktop window without a website shares none", () => {
  vi.stubGlobal("location", new URL("http://192.168.0.7:8787/play/"));
  expect(publicAddress()).toBe("http://192.168.0.7:8787");
  vi.stubGlobal("virizaShell", {});
  // Holds only while VITE_GAME_SITE is unset, because a known website is returned first.
  expect(publicAddress()).toBe("");
});
