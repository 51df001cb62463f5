/**
 * Opens the game without a network. While the server answers, all comes from there, and what comes is kept; when it
 * doesn't, what was kept opens. The build writes the first line: `RELEASE`, the cache's name, and `FILES`, all that the
 * game needs to open.
 */
const FAMILY = "drovanne-";
const HOME = new URL("./", self.location.href).href;

self.addEventListener("install", (event) => {
  self.skipWaiting(); // pages of an older release take this one at once
  event.waitUntil(fetchFiles());
});

/** One that fails is missing until the page loads it, and holds nothing up. */
async function fetchFiles() {
  const cache = await caches.open(RELEASE);
  const keep = async (file) => {
    const url = new URL(file, HOME).href;
    const answer = await fetch(url, { cache: "no-cache" });
    if (answer.ok) await cache.put(url, answer);
  };
  await Promise.allSettled(FILES.map(keep));
}

self.addEventListener("activate", (event) => {
  event.waitUntil(forgetOldFiles().then(() => self.clients.claim()));
});

async function forgetOldFiles() {
  const old = (await caches.keys()).filter((name) => name.startsWith(FAMILY) && name !== RELEASE);
  await Promise.all(old.map((name) => caches.delete(name)));
  // Builds of one release share a cache, and each brings code under names of its own.
  const cache = await caches.open(RELEASE);
  const wanted = new Set(FILES.map((file) => new URL(file, HOME).href));
  const code = (await cache.keys()).filter(({ url }) => url.startsWith(`${HOME}code/`) && !wanted.has(url));
  await Promise.all(code.map((request) => cache.delete(request)));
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
    return fresh;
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
    await cache.put(url.split("?")[0], answer);
  } catch {
    // The device is full, or this is a part of a file: the game goes on without a copy.
  }
}
