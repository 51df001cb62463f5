/** Tabs of one browser share the stored progress, so only one of them at a time syncs it with the service. */

const LOCK_NAME = "kalvion-profile";
/** A sync takes two requests at most. A tab that holds the lock for longer than this hangs, and loses it. */
const TIMEOUT_MS = 20_000;

type Release = () => void;

/** Runs `work` while no other tab syncs. It also runs where the browser has no locks: there the service finds conflicts. */
export async function withSyncLock<T>(work: () => Promise<T>): Promise<T> {
  const release = await acquireLock();
  try {
    return await work();
  } finally {
    release?.();
  }
}

async function acquireLock(): Promise<Release | undefined> {
  if (!navigator.locks) return; // on pages without https
  return (await requestLock({ signal: AbortSignal.timeout(TIMEOUT_MS) })) ?? requestLock({ steal: true });
}

/** Resolves with nothing after the timeout, and where the browser blocks storage, since it then refuses locks as well. */
function requestLock(options: LockOptions): Promise<Release | undefined> {
  return new Promise((resolve) => {
    const hold = () => new Promise<void>((release) => resolve(release));
    // This also fails when another tab steals the lock later. The work then simply goes on.
    navigator.locks.request(LOCK_NAME, options, hold).catch(() => resolve(undefined));
  });
}
