/**
 * Services: small objects that a module publishes under a fixed name. They serve the console, the desktop window, and
 * code in folders that can't import the module. Everything else imports what it needs.
 */

/** The type of each service. Modules add theirs by declaration merging. */
// biome-ignore lint/suspicious/noEmptyInterface: modules add their services to it
export interface Services {}

/** All published services. One is missing if its module isn't part of this build, or hasn't run yet. */
export const services: Partial<Services> = {};

/** Publishes a service, also as a property of the window. */
export function publish<K extends keyof Services & string>(name: K, service: Services[K]): void {
  services[name] = service;
  if (typeof window !== "undefined") (window as unknown as Record<string, unknown>)[name] = service;
}

/** Like `publish`, but gets the value anew on each access. */
export function publishGetter<K extends keyof Services & string>(name: K, read: () => Services[K]): void {
  const targets = typeof window === "undefined" ? [services] : [services, window];
  for (const target of targets) Object.defineProperty(target, name, { get: read, configurable: true });
}
