/*
 * Checks what is read from an address's query and where an invite link leads, with the page's
 * address stubbed for each case.
 */
import { expect, test, vi } from "vitest";
import { invitedRoom, inviteLink } from "./invite";

// The first code loses its dash and then its seventh character.
test.each([
  ["?room=ab-12cd9", "AB12CD"],
  ["?room=%3Cb%3E", "B"],
  ["?x=1", ""],
  ["", ""],
])("the address %j invites to room %j", (search, room) => {
  expect(invitedRoom(search)).toBe(room);
});

test.each([
  ["http://192.168.0.7:8787/play/", "http://192.168.0.7:8787/play/?room=AB12CD"],
  ["https://pilot.storefront.example/html/", "https://kalvion.example/play/?room=AB12CD"],
  ["kalvion-app://game/", "https://kalvion.example/play/?room=AB12CD"],
])("a page at %s invites to %s", (page, link) => {
  vi.stubGlobal("location", new URL(page));
  // No element is found by id, so the link's root follows from the address.
  vi.stubGlobal("document", { getElementById: () => null });
  expect(inviteLink("AB12CD")).toBe(link);
});
