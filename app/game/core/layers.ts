/**
 * The order of all layers, innermost first. A later layer stands further out:
 * it runs first on the way in and last on the way out. This list decides it,
 * never the order of imports.
 *
 * A layer is named for the file that adds it (`carrier-wounds` for
 * `carrier/wounds.ts`), or for the folder whose files share its place. It
 * belongs below those whose results it changes or reads.
 */
export const LAYERS = [
  // The run's clock, the first visit, the device and the record.
  "crazygames-portal",

  // The campaign, and what meteors, ships and coins are worth in it.
  "campaign-launch",
  "ship-ability",
  "carrier-upgrades",
  "shield-grid",
  "war-systems",
  "special-meteors",
  "boss-surge",
  "ship-loadout",
  "engine-glow",

  // The ship's flight, the sky and the deck.
  "quality",
  "pilot-growth",
  "experience",
  "picked-route",
  "meteor-spawn",

  // The fight's own rules and settings.
  "carrier-damage",
  "role-labels",
  "first-looks",
  "route-risk",

  // Bosses, from the gate of their sector to their looks.
  "sector-gate",
  "boss-end",
  "boss-ram",
  "boss-fight",
  "boss-flight",
  "boss-arrival",
  "boss-volleys",
  "boss-shot-looks",
  "hits-seen",

  // Wrecks, keys, the online fleet, the frame's measures, and what the screen makes of the fight.
  "meteor-shapes",
  "online-panel",
  "global-chat",
  "fleet-roles",
  "fleet-support",
  "weekly-operation",
  "frame-budget",
  "frame-timing",

  // Hulls, light, music and scenery.
  "bloom",
  "carrier-model",

  // What changes a run from within: abilities, kinds of meteors, co-op, breaks.
  "meteor-kinds",
  "coop",
  "expedition-events",
  "y8-portal",

  // Menus, the way in and the first steps.
  "campaign-page",
  "donation",
  "site-links",
  "training-rules",
  "guest-reminders",
  "sector-unlocks",

  // The balance. What stands above is weighed by it, what stands below adds to its result.
  "sector-strength",
  "expedition",

  // Guns, and the looks and sounds of shots and ships.
  "arsenal",
  "unlock-news",

  // What a run adds to the fight: attacks, perks, defences, missions, modes, events.
  "shield-drones",
  "boss-attacks",
  "signature-bosses",
  "perks",
  "defense-kit",
  "heavy-blows",
  "missions",
  "weapon-specializations",
  "elite-raiders",
  "endless-run",
  "daily-challenge",
  "mode-rules",
  "events",

  // What remains of a run: talents, counters, rewards.
  "pilot-talents",
  "lifetime-counters",
  "run-telemetry",

  // Comfort, and pages of the deck.
  "effects-level",
  "first-time-hints",
  "scoreboard",
  "older-panel",
  "audio-console",

  // The pilot's hands: keys, dodges, pick-ups. The last word on each simulation step.
  "controls",
  "ship-down",
  "close-calls",
  "power-ups",
  "perfect-dodge",
  "flight-step",
  "draw-between-steps",

  // What tells of all this, and outlasts the page.
  "story",

  // A run's end and its very start. The account stands outside: a start that it refuses has changed nothing.
  "defeat-screen",
  "emergency-repair",
  "ship-breakup",
  "portal-revive",
  "ads-on-the-way",
  "account",

  // What has left play can't be hit or paid again, whoever asks.
  "still-in-play",
] as const;

export type LayerName = (typeof LAYERS)[number];

const places = new Map<string, number>(LAYERS.map((name, place) => [name, place]));

/** Where a layer stands; an unknown name is a mistake. */
export function layerPlace(name: LayerName): number {
  const place = places.get(name);
  if (place === undefined) throw new Error(`Layer "${name}" is not in the list of layers.`);
  return place;
}
