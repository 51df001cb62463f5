/** Services: small objects that a module offers to the others by name. */

/** Every service's type; each stands beside the module that offers it, by declaration merging. */
// biome-ignore lint/suspicious/noEmptyInterface: rooms add their services to it
export interface Services {}

/** The services offered so far; one that is missing belongs to a module that is not there. */
export const services: Partial<Services> = {};

/** Offers a service. It also stands under its name on the window, for the shell, the console and the journeys. */
export function publish<K extends keyof Services & string>(name: K, service: Services[K]): void {
  services[name] = service;
  if (typeof window !== "undefined") (window as unknown as Record<string, unknown>)[name] = service;
}

/** Offers a value that is read anew each time it is asked for. */
export function publishReading<K extends keyof Services & string>(name: K, read: () => Services[K]): void {
  const places = typeof window === "undefined" ? [services] : [services, window];
  for (const place of places) Object.defineProperty(place, name, { get: read, configurable: true });
}
