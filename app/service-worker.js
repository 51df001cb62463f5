/**
 * Opens the game without a network. While the server answers, all comes from there, and what comes is kept; when it
 * doesn't, what was kept opens. The build writes the first line: `RELEASE`, the cache's name, and `FILES`, all that the
 * game needs to open.
 */
const FAMILY = "drovanne-";
const HOME = new URL("./", self.location.href).href;

self.addEventListener("install", (event) => {
  self.skipWaiting(); // pages of an older release take this one at once
  // What a closing page tells the online service must not pass through here: it would be lost with the page. The service
  // may be on another site.
  event
    .addRoutes?.({ condition: { urlPattern: new URLPattern({ pathname: "/api/*" }) }, source: "network" })
    .catch(() => {});
  event.waitUntil(fetchFiles());
});

/** One that fails is missing until the page loads it, and holds nothing up. */
async function fetchFiles() {
  const load = async (file) => {
    const url = new URL(file, HOME).href;
    const answer = await fetch(url, { cache: "no-cache" });
    if (answer.ok) await keep(url, answer);
  };
  await Promise.allSettled(FILES.map(load));
}

self.addEventListener("activate", (event) => {
  event.waitUntil(forgetOldFiles().then(() => self.clients.claim()));
});

async function forgetOldFiles() {
  const old = (await caches.keys()).filter((name) => name.startsWith(FAMILY) && name !== RELEASE);
  await Promise.all(old.map((name) => caches.delete(name)));
  // Builds of one release share a cache, and each brings code under names of its own.
  const cache = await caches.open(RELEASE);
  const page = await cache.match(HOME);
  const wanted = new Set([...FILES.map((file) => new URL(file, HOME).href), ...(page ? await codeOf(page) : [])]);
  const code = (await cache.keys()).filter(({ url }) => isCode(url) && !wanted.has(url));
  await Promise.all(code.map((request) => cache.delete(request)));
}

const isCode = (url) => url.startsWith(`${HOME}code/`);

/** The addresses of the code that the game's page names. */
async function codeOf(page) {
  const names = (await page.clone().text()).match(/code\/[^"]+/g) ?? [];
  return names.map((name) => HOME + name);
}

self.addEventListener("fetch", (event) => {
  const { method, url } = event.request;
  const { origin, pathname } = new URL(url);
  // What the online service says is true only now.
  if (method !== "GET" || origin !== self.location.origin || pathname.startsWith("/api/")) return;
  event.respondWith(answer(event));
});

async function answer(event) {
  const { request } = event;
  try {
    const fresh = await fetch(request);
    if (fresh.ok && fresh.type === "basic") event.waitUntil(keep(request.url, fresh.clone()));
    // An older page that was kept still finds its code, though the server has that of a newer one.
    const older = fresh.status === 404 && isCode(request.url) && (await caches.match(request));
    return older || fresh;
  } catch {
    const kept = await caches.match(request, { ignoreSearch: true });
    if (kept) return kept;
    // All other pages lead to the game, where its files are.
    const isPage = request.mode === "navigate" && (await caches.match(HOME));
    return isPage ? Response.redirect(HOME) : Response.error();
  }
}

/** Without what follows the "?": an older copy under another one would be found first. */
async function keep(url, answer) {
  try {
    const cache = await caches.open(RELEASE);
    const file = url.split(/[?#]/)[0];
    // The page comes after its code: without it, it would open nothing, and the older one would be lost.
    const code = file === HOME ? await codeOf(answer) : [];
    await Promise.all(code.map(async (part) => (await cache.match(part)) ?? cache.add(part)));
    await cache.put(file, answer);
  } catch {
    // The device is full, code is missing, or this is a part of a file: the game goes on without a copy.
  }
}
