/**
 * Makes the game available offline. Files come from the network if possible, and are cached; without a network, they
 * come from the cache. The build adds a first line with two constants: `RELEASE`, the name of the cache, and `FILES`,
 * all files that the game needs to start.
 */
const CACHE_PREFIX = "drovanne-";
const HOME = new URL("./", self.location.href).href;

self.addEventListener("install", (event) => {
  self.skipWaiting(); // replaces the worker of an older release at once
  // Requests to the online service bypass this worker. Otherwise, those that a closing page sends would be lost. The
  // service can be on another site.
  event
    .addRoutes?.({ condition: { urlPattern: new URLPattern({ pathname: "/api/*" }) }, source: "network" })
    .catch(() => {});
  event.waitUntil(fetchFiles());
});

/**
 * Caches all files. If one fails, it is cached later, when the page loads it. But without the page and its code this
 * release can't start, for example because it is still being uploaded: then the older one stays until the next try.
 */
async function fetchFiles() {
  const load = async (file) => {
    const url = new URL(file, HOME).href;
    const response = await fetch(url, { cache: "no-cache" });
    if (response.ok) await store(url, response);
  };
  await Promise.allSettled(FILES.map(load));
  const cache = await caches.open(RELEASE);
  if (!(await cache.match(HOME))) throw new Error("This release is not complete yet.");
}

self.addEventListener("activate", (event) => {
  event.waitUntil(deleteOldFiles().then(() => self.clients.claim()));
});

async function deleteOldFiles() {
  const old = (await caches.keys()).filter((name) => name.startsWith(CACHE_PREFIX) && name !== RELEASE);
  await Promise.all(old.map((name) => caches.delete(name)));
  // Builds of the same release share a cache, but the names of their code files differ.
  const cache = await caches.open(RELEASE);
  const page = await cache.match(HOME);
  const wanted = new Set([...FILES.map((file) => new URL(file, HOME).href), ...(page ? await codeOf(page) : [])]);
  const code = (await cache.keys()).filter(({ url }) => isCode(url) && !wanted.has(url));
  await Promise.all(code.map((request) => cache.delete(request)));
}

const isCode = (url) => url.startsWith(`${HOME}code/`);

/** The URLs of the code files that the game's page loads. */
async function codeOf(page) {
  const names = (await page.clone().text()).match(/code\/[^"]+/g) ?? [];
  return names.map((name) => HOME + name);
}

self.addEventListener("fetch", (event) => {
  const { method, url } = event.request;
  const { origin, pathname } = new URL(url);
  // Never cache answers of the online service.
  if (method !== "GET" || origin !== self.location.origin || pathname.startsWith("/api/")) return;
  event.respondWith(respond(event));
});

async function respond(event) {
  const { request } = event;
  try {
    const fresh = await fetch(request);
    if (fresh.ok && fresh.type === "basic") event.waitUntil(store(request.url, fresh.clone()));
    // A cached page of an older build needs its old code files, which the server no longer has.
    const older = fresh.status === 404 && isCode(request.url) && (await caches.match(request));
    if (older) return older;
    // The page of a release that is still being uploaded wouldn't start.
    const isBroken = fresh.ok && withoutQuery(request.url) === HOME && !(await canStart(fresh));
    return (isBroken && (await caches.match(HOME))) || fresh;
  } catch {
    const cached = await caches.match(request, { ignoreSearch: true });
    if (cached) return cached;
    // Any other page of the site opens the game.
    const isPage = request.mode === "navigate" && (await caches.match(HOME));
    return isPage ? Response.redirect(HOME) : Response.error();
  }
}

/** Whether all code files of a page exist. After the first visit of a release, none has to be requested for that. */
async function canStart(page) {
  const exists = async (file) => (await caches.match(file)) || (await fetch(file, { method: "HEAD" })).ok;
  return (await Promise.all((await codeOf(page)).map(exists))).every(Boolean);
}

const withoutQuery = (url) => url.split(/[?#]/)[0];

/** Caches a response without its query string. Otherwise an older copy with another query could be found first. */
async function store(url, response) {
  try {
    const cache = await caches.open(RELEASE);
    const file = withoutQuery(url);
    // Store the page only after its code. Without it, the page wouldn't work, and it replaces the older one that does.
    const code = file === HOME ? await codeOf(response) : [];
    await Promise.all(code.map(async (part) => (await cache.match(part)) ?? cache.add(part)));
    await cache.put(file, response);
  } catch {
    // The storage is full, a code file is missing, or this is a partial response. The game works without the copy.
  }
}
