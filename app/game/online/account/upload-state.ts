/** How far the profile's upload is. */

const FIRST_RETRY_MS = 5000;
const LAST_RETRY_MS = 60_000;

export const upload = {
  /** The service's revision of the profile; without one nothing may be sent. */
  revision: null as number | null,
  inFlight: null as Promise<object | false> | null,
  /** Another upload was asked for meanwhile. */
  queued: false,
  /** Content of the profile that the service holds, as far as this page knows. */
  signature: "",
};

let retryTimer = 0;
let retryDelay = FIRST_RETRY_MS;

/** Tries again later, each time after a longer wait. */
export function retryLater(again: () => void): void {
  if (retryTimer) return;
  retryTimer = window.setTimeout(() => {
    retryTimer = 0;
    again();
  }, retryDelay);
  retryDelay = Math.min(LAST_RETRY_MS, Math.round(retryDelay * 1.8));
}

/** The service can be reached again: the next failure waits no longer than the first. */
export function resetRetryDelay(): void {
  retryDelay = FIRST_RETRY_MS;
}

/** Drops what was still to be sent for an earlier sign-in. */
export function cancelUploads(): void {
  clearTimeout(retryTimer);
  retryTimer = 0;
  upload.queued = false;
}
