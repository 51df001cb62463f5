/*
 * Checks that a pilot's unsent progress survives damaged copies, changes from another device, an
 * ended sign-in and requests that fail midway. Before each test the service is given 500 coins and
 * the device 530, with the sign-in dropped so that the 30 extra stay unsent. A test then damages,
 * changes or interrupts something, syncs or reopens the stored state, and compares the coins and
 * belongings that come out. The tests share one page, one store and the pilot Keeper, so the order
 * of the steps in the hooks matters.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { openGame } from "../../../../test/open-game";
import { askService } from "../../core/browser/ask-service";
import { PAGE_ID } from "../../core/browser/page-id";
import { ops } from "../../core/operations";
import { services } from "../../core/services";
import { progress } from "../../core/state/progress";
import { dayNumber } from "../../core/values/calendar";
import { buyWarUpgrade } from "../../ui/menus/carrier-upgrades";
import { buyOrEquipWeapon, upgradePlayerStat, upgradeWeapon } from "../../ui/menus/purchases";
import { syncOnlineProfile } from "./cloud-sync";
import { dropSignIn, invalidateAccount } from "./invalidate";
import { restoreStoredAccount } from "./restore-sign-in";
import { login, loginAsGuest, register } from "./sign-in";
import { account, lease } from "./state";
import { upload } from "./upload-state";

const MAIN = "drovanneProgressV1";
const BACKUP = `${MAIN}.backup`;
const SECOND = "drovanneOnlineSessionV1";
const MAP = "drovanneCampaignMapV2";
const SERVICE_HAS = { coins: 500, ownedWeapons: ["pulse", "rail"], healthLevel: 7, hero: "lunar" };

beforeAll(async () => {
  await openGame(1, { signedIn: false });
  // The callback is dropped, so nothing scheduled through this from here on draws a frame or
  // changes the progress between two checks.
  window.requestAnimationFrame = () => 0;
  // The page loads again for a section that has changed, unless the store seems to forget: a test would begin anew.
  const { setItem } = Storage.prototype;
  // Only the probe key fails; other keys are still written, because the tests read and damage the
  // real copies.
  Storage.prototype.setItem = function (key, text) {
    if (key === "virizaStorageProbe") throw new Error("The store is full.");
    setItem.call(this, key, text);
  };
  await register("Keeper", "long enough");
});

/** The service holds a career, and this device 30 coins more. */
beforeEach(async () => {
  // A sign-in that is still loaded is reused as it is. A test that ends as another pilot must
  // therefore clear `hydratedId`, or the career below would go to that pilot.
  expect(account.hydratedId || (await login("Keeper", "long enough"))).toBeTruthy();
  // The clone keeps purchases in one test from changing the lists in `SERVICE_HAS`, which later
  // tests compare with.
  Object.assign(progress, structuredClone(SERVICE_HAS));
  localStorage.setItem(MAP, '{"nodes":["a","b"]}');
  await syncOnlineProfile();
  dropSignIn(); // nothing is uploaded from here on
  progress.coins += 30;
  ops.saveProgress(true);
});
afterEach(() => void vi.restoreAllMocks());

/** What a new page does with what lies in the store. */
async function openAgain(): Promise<void> {
  // Progress that is only in memory is lost here, as on a real reload: the record is read from the
  // store before the sign-in is restored and meets the service.
  dropSignIn();
  ops.loadProgress();
  ops.saveProgress(true);
  restoreStoredAccount();
  await account.restoring;
}

async function serviceHas() {
  // The upload comes first, so the profile read next includes what this device has just merged.
  await syncOnlineProfile();
  const { profile } = await askService<{ profile: typeof progress & { syncData: object } }>("/api/profile", account);
  return profile;
}

type Copy = Record<string, unknown>;
/**
 * Gives back a function, so a row of the table only describes its damage, and the store is touched
 * when the test calls it. A change that returns null removes the copy.
 */
const inAll = (change: (text: string) => string | null) => () => {
  for (const key of [MAIN, BACKUP, SECOND]) {
    const text = change(localStorage[key]);
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
  }
};
const field = (change: (copy: Copy) => void) =>
  inAll((text) => {
    const copy = JSON.parse(text);
    change(copy);
    return JSON.stringify(copy);
  });

// The number tells whose record won: 530 is the service's 500 plus the 30 unsent coins, 500 means
// that the device's copies gave way. The object with `toString: 1` makes a conversion to a number
// throw instead of giving NaN.
test.each<[string, () => void, number]>([
  ["are as they were", () => {}, 530],
  ["are gone", inAll(() => null), 500],
  ["are cut short", inAll((text) => text.slice(0, 99)), 500],
  ["are empty records", inAll(() => "{}"), 500],
  ["have no coins", field((copy) => delete copy.coins), 500],
  ["have coins that are no number", field((copy) => Object.assign(copy, { coins: { toString: 1 } })), 500],
  ["have weapons that are no list", field((copy) => Object.assign(copy, { ownedWeapons: "rail" })), 500],
  ["have no ship", field((copy) => Object.assign(copy, { hero: null })), 500],
  ["are fine in the second place alone", () => localStorage.setItem(MAIN, "{"), 530],
  ["are fine in the backup alone", () => Object.assign(localStorage, { [MAIN]: "[", [SECOND]: "" }), 500],
  ["have lost a section", () => localStorage.removeItem(MAP), 500],
  ["have an empty section", () => localStorage.setItem(MAP, "{}"), 500],
  [
    "have a bottomless section",
    () => localStorage.setItem(MAP, `${'{"a":'.repeat(20_000)}1${"}".repeat(20_000)}`),
    500,
  ],
])("the pilot's progress when the device's copies %s", async (_, damage, coins) => {
  damage();
  await openAgain();
  const kept = { ...SERVICE_HAS, coins };
  expect(progress).toMatchObject(kept);
  expect(await serviceHas()).toMatchObject({ ...kept, syncData: { [MAP]: { nodes: ["a", "b"] } } });
});

/** Another device of this pilot sends in what has changed there before this one does. */
async function changeElsewhere(change: (profile: typeof progress) => object): Promise<void> {
  // Brings this device and the service to a common state first; what is sent below then counts as
  // a change made since.
  await syncOnlineProfile();
  await vi.waitUntil(() => !upload.inFlight); // another one may have been asked for meanwhile
  const { profile, revision } = await askService<{ profile: typeof progress; revision: number }>(
    "/api/profile",
    account,
  );
  // Top-level fields are replaced whole, so a change to a nested record must spread the old one,
  // as `wonElsewhere` does.
  const there = { ...profile, ...change(profile) };
  const body = { profile: there, revision, sessionId: PAGE_ID, leaseToken: lease.token };
  await askService("/api/profile", { method: "PUT", token: account.token, body });
}

/**
 * Raises the coins and notes the payment under its key together. For `achievement:boss-1` and 100,
 * the service gets 100 coins more and `paidOnce` holds 100 for that key.
 */
const wonElsewhere = (key: string, coins: number, won: object) =>
  changeElsewhere(({ coins: before, paidOnce, live }) => ({
    coins: before + coins,
    paidOnce: { ...paidOnce, [key]: coins },
    live: { ...live, ...won },
  }));

test.each([
  ["its next upload", syncOnlineProfile],
  ["a new sign-in", openAgain],
])("with %s a device has what two have bought, and what both have paid for comes back once", async (_, meet) => {
  await openAgain();
  Object.assign(progress, { coins: 90_000, bought: {}, weaponLevels: {}, carrierBaseUpgrades: {} });
  const buy = () => {
    const { coins } = progress;
    upgradePlayerStat("health");
    buyOrEquipWeapon("nova");
    return coins - progress.coins;
  };
  const before = structuredClone(progress);
  const price = buy();
  const there = structuredClone(progress);
  // The purchases are undone before `changeElsewhere` syncs. Otherwise they would become part of
  // the common state and not be bought on both sides.
  Object.assign(progress, before);
  await changeElsewhere(() => ({ ...there, carrierBaseUpgrades: { radar: 1 }, coins: there.coins - 260 }));

  expect(buy()).toBe(price);
  const more = progress.coins;
  upgradePlayerStat("health");
  upgradeWeapon("rail");
  buyWarUpgrade("hull");
  const spentHere = more - progress.coins;
  await meet();
  // Health starts at 7, both devices buy level 8, and this one adds level 9. The shared step and
  // the nova are paid for once, as `price`; the 260 spent there and `spentHere` are each taken off
  // as well.
  expect(progress).toMatchObject({
    coins: 90_000 - price - 260 - spentHere,
    healthLevel: 9,
    ownedWeapons: ["pulse", "rail", "nova"],
    weaponLevels: { rail: 2 },
    carrierBaseUpgrades: { radar: 1, hull: 1 },
  });
});

test("a day's reward that two devices have claimed is paid once", async () => {
  await openAgain();
  const today = dayNumber();
  await wonElsewhere(`login:${today}`, 100, { login: { last: today, step: 1, total: 1, days: [today] } });

  // This page has not heard of the other claim yet, so it still pays 100. The sync must then leave
  // the coins as they are, not add the other 100.
  expect(services.virizaRewards?.claimLogin()).toBe(100);
  const { coins } = progress;
  await syncOnlineProfile();
  expect([progress.coins, services.virizaRewards?.claimLogin()]).toEqual([coins, 0]);
  expect(progress.live?.login?.total).toBe(1);
});

test("what two devices have both achieved is paid once", async () => {
  await openAgain();
  // Pays whatever is already due, so that the 100 coins expected later can come from `boss-1`
  // alone.
  services.virizaAchievements?.check();
  const ach = { ...progress.live?.ach };
  const { coins } = progress;
  await wonElsewhere("achievement:boss-1", 100, { ach: { ...ach, "boss-1": 1 } });

  services.virizaLive?.count("bosses");
  services.virizaAchievements?.check();
  expect(progress.coins).toBe(coins + 100);
  await syncOnlineProfile();
  services.virizaAchievements?.check();
  expect([progress.coins, progress.live?.ach]).toEqual([coins + 100, { ...ach, "boss-1": 1 }]);
});

/** The service falls silent at the n-th request of this kind. */
function silenceAt(request: string, n = 1): void {
  const { fetch } = window;
  let count = 0;
  vi.spyOn(window, "fetch").mockImplementation(async (url, init) => {
    // The count rises only for matching requests, so just the n-th one fails and a retry gets
    // through. The TypeError is what fetch throws when the network fails.
    if (`${init?.method} ${new URL(String(url), location.href).pathname}` === request && ++count === n)
      throw new TypeError("Failed to fetch");
    return fetch(url, init);
  });
}

const CUTS: [string, number][] = [
  ["POST /api/auth/guest", 1],
  ["GET /api/profile", 1],
  ["PUT /api/profile", 1],
];

test.each([...CUTS, ["nothing", 1] as [string, number]])(
  "a pilot whose sign-in has ended finds everything again after a guest who came as far as %s",
  async (cut, n) => {
    // Ends the sign-in but leaves the record with its 530 coins on the device, where the guest now
    // takes its place.
    invalidateAccount();
    localStorage.removeItem("virizaGuestKey");
    silenceAt(cut, n);
    expect(await loginAsGuest()).toBe(cut === "nothing");
    // A guest who gets in must start with nothing of Keeper's: no coins and no map.
    if (cut === "nothing") expect([progress.coins, localStorage[MAP]]).toEqual([0, undefined]);
    vi.restoreAllMocks();
    await openAgain();
    expect(await login("Keeper", "long enough")).toBe(true);
    expect(progress).toMatchObject({ ...SERVICE_HAS, coins: 530 });
    expect(await serviceHas()).toMatchObject({ coins: 530, syncData: { [MAP]: { nodes: ["a", "b"] } } });
  },
);

// The added row lets the first guest request through and silences the second one within the same
// sign-in.
test.each([...CUTS, ["POST /api/auth/guest", 2] as [string, number]])(
  "a guest whom the service has forgotten keeps what was reached, though it is silent at %s (%i)",
  async (cut, n) => {
    localStorage.removeItem("virizaGuestKey");
    await loginAsGuest();
    progress.coins = 77;
    ops.saveProgress(true);
    localStorage.setItem("virizaGuestKey", "forgotten");
    invalidateAccount();
    silenceAt(cut, n);
    const isIn = await loginAsGuest();
    vi.restoreAllMocks();
    await openAgain();
    // If the silence stopped the first attempt, a second one must succeed; the 77 coins have to
    // survive either way.
    expect(isIn || (await loginAsGuest())).toBe(true);
    expect(progress.coins).toBe(77);
    // Clears `hydratedId`, so the next hook signs Keeper in instead of going on as this guest.
    invalidateAccount();
  },
);
