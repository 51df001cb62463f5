/** The error that refuses a request. */

export const BUSY = "The service is busy right now. Please try again in a minute.";

/** An error that is sent to the client, as `{ error, ...details }` with the given HTTP status. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    error: string,
    readonly details: Record<string, unknown> = {},
  ) {
    super(error);
  }
}

export function tooManyAttempts(waitMs: number): Refusal {
  const minutes = Math.ceil(waitMs / 60_000);
  return new Refusal(429, `Too many attempts. Try again in ${minutes} ${minutes === 1 ? "minute" : "minutes"}.`);
}
