/** The state of the profile's upload, and when to retry. */

const FIRST_RETRY_MS = 5000;
const MAX_RETRY_MS = 60_000;

export const upload = {
  /** The profile's revision on the service. Nothing is uploaded before it is known. */
  revision: null as number | null,
  inFlight: null as Promise<object | false> | null,
  /** Another upload was requested while this one was in progress. */
  queued: false,
  /** The signature of the profile on the service, as far as this page knows. */
  signature: "",
  /** The signature of the last profile that the service has refused. Sending the same one again would change nothing. */
  refused: "",
};

let retryTimer = 0;
let retryDelay = FIRST_RETRY_MS;

/** Retries later, with a longer delay after each failure. */
export function retryLater(retry: () => void): void {
  if (retryTimer) return;
  retryTimer = window.setTimeout(() => {
    retryTimer = 0;
    retry();
  }, retryDelay);
  retryDelay = Math.min(MAX_RETRY_MS, Math.round(retryDelay * 1.8));
}

/** The service has responded: the next failure is retried as soon as the first one. */
export function resetRetryDelay(): void {
  retryDelay = FIRST_RETRY_MS;
  upload.refused = "";
}

/** Cancels the uploads of an earlier sign-in. */
export function cancelUploads(): void {
  clearTimeout(retryTimer);
  retryTimer = 0;
  upload.queued = false;
  upload.refused = "";
}
