/**
 * The order of the layers around operations (operations.ts), innermost first. A layer further down in this list is
 * called earlier, and gets the results of all layers above it. The order of imports doesn't matter.
 *
 * A layer is named after the file that adds it (`boss-fight` for `bosses/boss-fight.ts`), or after its folder if
 * several files share a position. Add a new one below the layers whose results it needs to change or read.
 */
export const LAYERS = [
  // Platforms
  "crazygames-portal",

  // Campaign, carrier and ship upgrades
  "campaign-launch",
  "ship-ability",
  "carrier-upgrades",
  "shield-grid",
  "war-systems",
  "special-meteors",
  "boss-surge",
  "ship-loadout",
  "engine-glow",

  // Graphics quality, experience and meteor spawning
  "quality",
  "pilot-growth",
  "experience",
  "picked-route",
  "meteor-spawn",

  // Damage rules
  "carrier-damage",
  "role-labels",
  "shader-warm-up",
  "route-risk",

  // Bosses
  "sector-gate",
  "boss-end",
  "boss-ram",
  "boss-fight",
  "boss-flight",
  "boss-arrival",
  "boss-volleys",
  "boss-damage-numbers",

  // Online features and frame timing
  "meteor-shapes",
  "online-panel",
  "global-chat",
  "fleet-roles",
  "fleet-support",
  "weekly-operation",
  "frame-budget",
  "frame-timing",

  // Scenery
  "bloom",
  "carrier-model",

  // Meteor kinds, co-op and expedition events
  "meteor-kinds",
  "coop",
  "expedition-events",
  "y8-portal",

  // Menu pages and the first runs
  "campaign-page",
  "donation",
  "site-links",
  "training-rules",
  "guest-reminders",
  "sector-unlocks",

  // Balance. It scales the results of the layers above; those below add to the balanced values.
  "sector-strength",
  "expedition",

  // Guns
  "arsenal",
  "unlock-news",

  // What makes each run different: boss attacks, perks, missions, modes and events
  "shield-drones",
  "boss-attacks",
  "signature-bosses",
  "perks",
  "defense-kit",
  "heavy-impacts",
  "missions",
  "weapon-specializations",
  "elite-raiders",
  "endless-run",
  "daily-challenge",
  "mode-rules",
  "events",

  // Talents and statistics
  "pilot-talents",
  "lifetime-counters",
  "run-telemetry",

  // Effects, hints and the console
  "effects-level",
  "first-time-hints",
  "scoreboard",
  "older-panel",
  "audio-console",

  // Controls and flight. Outermost around the simulation step, because slow motion skips whole steps.
  "controls",
  "ship-down",
  "close-calls",
  "power-ups",
  "perfect-dodge",
  "flight-step",
  "render-interpolation",

  // Story
  "story",

  // Start and end of a run. The account is outermost, so that a start which it refuses has changed nothing.
  "defeat-screen",
  "emergency-repair",
  "ship-breakup",
  "portal-revive",
  "interstitial-ads",
  "account",

  // Ignores hits on targets that have already been destroyed, before any other layer sees them.
  "still-in-play",
] as const;

export type LayerName = (typeof LAYERS)[number];

const positions = new Map<string, number>(LAYERS.map((name, position) => [name, position]));

/** A layer's position in the list. Throws for an unknown name. */
export function layerPosition(name: LayerName): number {
  const position = positions.get(name);
  if (position === undefined) throw new Error(`Layer "${name}" is not in the list of layers.`);
  return position;
}
