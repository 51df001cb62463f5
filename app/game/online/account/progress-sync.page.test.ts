/*
 * Plays one pilot's page against the service and checks that coins, purchases and synced sections
 * survive damaged storage, a second device and sign-ins that fail halfway. The tests share one
 * page and its `progress`, so the setup puts both sides into a known state: it uploads 500 coins,
 * drops the sign-in, and only then adds 30 here. A result of 530 therefore means that this
 * device's change was kept, and 500 that the service's profile won. Tests end the sign-in, reopen
 * the page or sync, then compare `progress` and often also what the service has stored.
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
import { invalidateAccount, resetSignIn } from "./invalidate";
import { lease } from "./lease";
import { restoreStoredAccount } from "./restore-sign-in";
import { login, loginAsGuest, register } from "./sign-in";
import { account } from "./state";
import { upload } from "./upload-state";

const MAIN = "drovanneProgressV1";
const BACKUP = `${MAIN}.backup`;
const SECOND = "drovanneOnlineSessionV1";
const MAP = "drovanneCampaignMapV2";
const SERVICE_PROFILE = { coins: 500, ownedWeapons: ["pulse", "rail"], healthLevel: 7, hero: "lunar" };

beforeAll(async () => {
  await openGame(1, { signedIn: false });
  // Animation callbacks are dropped, so nothing that waits for a frame runs during the tests.
  window.requestAnimationFrame = () => 0;
  // The page reloads if a synced section has changed, unless storage doesn't work. A reload would restart the test.
  const { setItem } = Storage.prototype;
  // A regular function, because `this` must be the storage that was called. Only the probe key
  // fails, so progress and sections are still written.
  Storage.prototype.setItem = function (key, text) {
    if (key === "virizaStorageProbe") throw new Error("The store is full.");
    setItem.call(this, key, text);
  };
  await register("Keeper", "long enough");
});

/** The service has a profile, and this device has 30 coins more. */
beforeEach(async () => {
  // A test may leave the pilot signed in or out, so the login is skipped if `hydratedId` is still
  // set.
  expect(account.hydratedId || (await login("Keeper", "long enough"))).toBeTruthy();
  // Cloned, so that purchases in a test can't change the lists in the constant. Fields that it
  // doesn't name keep what the previous test left.
  Object.assign(progress, structuredClone(SERVICE_PROFILE));
  localStorage.setItem(MAP, '{"nodes":["a","b"]}');
  await syncOnlineProfile();
  resetSignIn(); // from here on nothing is uploaded
  progress.coins += 30;
  ops.saveProgress(true);
});
afterEach(() => void vi.restoreAllMocks());

/** Does what a new page does with the stored progress. */
async function reopenPage(): Promise<void> {
  // `restoreStoredAccount` sets `account.restoring` before it returns, so the last line waits for
  // the whole sign-in. Without a stored token there may be nothing to wait for.
  resetSignIn();
  ops.loadProgress();
  ops.saveProgress(true);
  restoreStoredAccount();
  await account.restoring;
}

/**
 * Returns what the service has after the upload, so a test can tell it from what is merely in this
 * page's memory.
 */
async function uploadAndLoad() {
  await syncOnlineProfile();
  const { profile } = await askService<{ profile: typeof progress & { syncData: object } }>("/api/profile", account);
  return profile;
}

type Copy = Record<string, unknown>;
/**
 * Returns a function, because the table below is built before the setup has written the copies. A
 * change that returns null removes the key.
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

// The number is the coins expected afterwards. One intact copy in `MAIN` or `SECOND` is enough for
// 530, but the backup alone isn't, and a damaged section costs the 30 coins even if the record is
// intact. The object used as coins has a `toString` that can't be called, so converting it to a
// number would throw.
test.each<[string, () => void, number]>([
  ["are as they were", () => {}, 530],
  ["are gone", inAll(() => null), 500],
  ["are truncated", inAll((text) => text.slice(0, 99)), 500],
  ["are empty records", inAll(() => "{}"), 500],
  ["have no coins", field((copy) => delete copy.coins), 500],
  ["have coins that aren't a number", field((copy) => Object.assign(copy, { coins: { toString: 1 } })), 500],
  ["have weapons that aren't a list", field((copy) => Object.assign(copy, { ownedWeapons: "rail" })), 500],
  ["have no ship", field((copy) => Object.assign(copy, { hero: null })), 500],
  ["are only intact in the second place", () => localStorage.setItem(MAIN, "{"), 530],
  ["are only intact in the backup", () => Object.assign(localStorage, { [MAIN]: "[", [SECOND]: "" }), 500],
  ["lack a section", () => localStorage.removeItem(MAP), 500],
  ["have an empty section", () => localStorage.setItem(MAP, "{}"), 500],
  [
    "have a section with endless nesting",
    () => localStorage.setItem(MAP, `${'{"a":'.repeat(20_000)}1${"}".repeat(20_000)}`),
    500,
  ],
])("the pilot's progress if the copies on this device %s", async (_, damage, coins) => {
  damage();
  await reopenPage();
  const kept = { ...SERVICE_PROFILE, coins };
  expect(progress).toMatchObject(kept);
  // The section must still be on the service in every case, also when it was removed here: a local
  // loss must not be uploaded as a change.
  expect(await uploadAndLoad()).toMatchObject({ ...kept, syncData: { [MAP]: { nodes: ["a", "b"] } } });
});

/** Uploads a change as another device of this pilot would, before this one uploads. */
async function changeElsewhere(change: (profile: typeof progress) => object): Promise<void> {
  // Syncing first means that the other device starts from this page's state. Its upload then
  // leaves the service with a profile that this page hasn't loaded, which the next sync has to
  // merge.
  await syncOnlineProfile();
  await expect.poll(() => upload.inFlight).toBeFalsy(); // another upload may have been requested in the meantime
  const { profile, revision } = await askService<{ profile: typeof progress; revision: number }>(
    "/api/profile",
    account,
  );
  // Only top-level fields are merged, so a change to a nested record must spread the old one
  // itself.
  const profileElsewhere = { ...profile, ...change(profile) };
  const body = { profile: profileElsewhere, revision, sessionId: PAGE_ID, leaseToken: lease.token };
  await askService("/api/profile", { method: "PUT", token: account.token, body });
}

/**
 * The amount is recorded in `paidOnce` under the reward's key as well as added to the coins, so a
 * merge can recognise a reward that both sides were paid.
 */
const earnElsewhere = (key: string, coins: number, won: object) =>
  changeElsewhere(({ coins: before, paidOnce, live }) => ({
    coins: before + coins,
    paidOnce: { ...paidOnce, [key]: coins },
    live: { ...live, ...won },
  }));

test.each([
  ["its next upload", syncOnlineProfile],
  ["a new sign-in", reopenPage],
])("after %s a device has what two have bought, and is refunded once for what both have paid for", async (_, sync) => {
  await reopenPage();
  Object.assign(progress, { coins: 90_000, bought: {}, weaponLevels: {}, carrierBaseUpgrades: {} });
  const buy = () => {
    const { coins } = progress;
    upgradePlayerStat("health");
    buyOrEquipWeapon("nova");
    return coins - progress.coins;
  };
  // The purchases are made once to get the other device's profile and then undone here, so both
  // devices buy the same things from the same 90,000 coins.
  const before = structuredClone(progress);
  const price = buy();
  const profileElsewhere = structuredClone(progress);
  Object.assign(progress, before);
  await changeElsewhere(() => ({
    ...profileElsewhere,
    carrierBaseUpgrades: { radar: 1 },
    coins: profileElsewhere.coins - 260,
  }));

  expect(buy()).toBe(price);
  const more = progress.coins;
  upgradePlayerStat("health");
  upgradeWeapon("rail");
  buyWarUpgrade("hull");
  const spentHere = more - progress.coins;
  await sync();
  // The other device spent `price` + 260 and this one `price` + `spentHere`; the shared `price`
  // counts once. Health goes from 7 to 8 by the shared purchase and to 9 by the one made only
  // here.
  expect(progress).toMatchObject({
    coins: 90_000 - price - 260 - spentHere,
    healthLevel: 9,
    ownedWeapons: ["pulse", "rail", "nova"],
    weaponLevels: { rail: 2 },
    carrierBaseUpgrades: { radar: 1, hull: 1 },
  });
});

test("a daily reward that two devices have claimed is paid once", async () => {
  await reopenPage();
  const today = dayNumber();
  await earnElsewhere(`login:${today}`, 100, { login: { last: today, step: 1, total: 1, days: [today] } });

  // This page doesn't know of the other claim yet, so it pays 100 as well. The sync must neither
  // add the other 100 nor allow a further claim.
  expect(services.virizaRewards?.claimLogin()).toBe(100);
  const { coins } = progress;
  await syncOnlineProfile();
  expect([progress.coins, services.virizaRewards?.claimLogin()]).toEqual([coins, 0]);
  expect(progress.live?.login?.total).toBe(1);
});

test("an achievement that two devices have reached is paid once", async () => {
  await reopenPage();
  // Pays whatever the profile has already earned, so that the later difference of 100 comes from
  // the boss alone.
  services.virizaAchievements?.check();
  const ach = { ...progress.live?.ach };
  const { coins } = progress;
  await earnElsewhere("achievement:boss-1", 100, { ach: { ...ach, "boss-1": 1 } });

  services.virizaLive?.count("bosses");
  services.virizaAchievements?.check();
  expect(progress.coins).toBe(coins + 100);
  await syncOnlineProfile();
  services.virizaAchievements?.check();
  expect([progress.coins, progress.live?.ach]).toEqual([coins + 100, { ...ach, "boss-1": 1 }]);
});

/** The n-th request of this kind gets no response. */
function failRequest(request: string, n = 1): void {
  // Taken before the spy replaces it, so that other requests still reach the service.
  const { fetch } = window;
  let count = 0;
  vi.spyOn(window, "fetch").mockImplementation(async (url, init) => {
    // The count rises only for matching requests, because `&&` stops at the first mismatch. The
    // n-th one fails without being sent.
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
  "a pilot whose sign-in has ended gets everything back, after a guest whose sign-in failed at %s",
  async (cut, n) => {
    invalidateAccount();
    localStorage.removeItem("virizaGuestKey");
    failRequest(cut, n);
    expect(await loginAsGuest()).toBe(cut === "nothing");
    // A new guest starts from nothing and must not inherit the previous pilot's coins or map.
    if (cut === "nothing") expect([progress.coins, localStorage[MAP]]).toEqual([0, undefined]);
    vi.restoreAllMocks();
    await reopenPage();
    expect(await login("Keeper", "long enough")).toBe(true);
    // The 30 coins were never uploaded before the sign-in ended, so they must have been kept on
    // this device while the guest used it.
    expect(progress).toMatchObject({ ...SERVICE_PROFILE, coins: 530 });
    expect(await uploadAndLoad()).toMatchObject({ coins: 530, syncData: { [MAP]: { nodes: ["a", "b"] } } });
  },
);

// The extra row lets the first guest request through and fails the second.
test.each([...CUTS, ["POST /api/auth/guest", 2] as [string, number]])(
  "a guest whom the service has deleted keeps the progress, even if there is no response to %s (%i)",
  async (cut, n) => {
    localStorage.removeItem("virizaGuestKey");
    await loginAsGuest();
    progress.coins = 77;
    ops.saveProgress(true);
    // The service doesn't know this key, just as if it had deleted the guest.
    localStorage.setItem("virizaGuestKey", "forgotten");
    invalidateAccount();
    failRequest(cut, n);
    const isSignedIn = await loginAsGuest();
    vi.restoreAllMocks();
    await reopenPage();
    // If the cut made the first attempt fail, one without a cut must succeed, and still with the
    // 77 coins.
    expect(isSignedIn || (await loginAsGuest())).toBe(true);
    expect(progress.coins).toBe(77);
    // Keeps the next test's setup from going on as this guest.
    invalidateAccount();
  },
);
