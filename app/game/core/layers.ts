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
  "run-clock",
  "settings",
  "newcomer-steps",
  "apple-device",
  "progress-store",
  "crazygames-portal",

  // The campaign, and what meteors, ships and coins are worth in it.
  "map-progress",
  "campaign-launch",
  "ship-ability",
  "ability-card",
  "boost-chip",
  "carrier-upgrades",
  "war-modules",
  "shield-grid",
  "war-systems",
  "special-meteors",
  "class-looks",
  "boss-surge",
  "ship-loadout",
  "engine-glow",

  // The ship's flight, the sky and the deck.
  "quality",
  "pilot-growth",
  "experience",
  "picked-route",
  "lost-view",
  "sky",
  "stars",
  "reflections",
  "carrier-camera",
  "ship-motion",
  "dash",
  "plain-hull",
  "rock-files",
  "meteor-lights",
  "meteor-spawn",
  "coin-looks",

  // The fight's own rules and settings.
  "carrier-damage",
  "jump-in",
  "role-labels",
  "first-looks",
  "route-risk",
  "hit-flash",
  "particles",
  "effect-step",
  "shot-batch",

  // Bosses, from the gate of their sector to their looks.
  "sector-gate",
  "boss-end",
  "boss-entrance",
  "boss-ram",
  "boss-fight",
  "boss-flight",
  "boss-arrival",
  "boss-volleys",
  "boss-shot-looks",
  "boss-phase-looks",
  "cockpit",
  "boss-lights",
  "deck-dimmer",
  "hits-seen",

  // Wrecks, keys, the online fleet, the frame's measures, and what the screen makes of the fight.
  "ship-trail",
  "meteor-shapes",
  "wrecks",
  "online-client",
  "online-panel",
  "global-chat",
  "fleet-roles",
  "fleet-support",
  "enter-key",
  "combat-spectacle",
  "weekly-operation",
  "frame-budget",
  "frame-timing",
  "frame-rate-panel",
  "mine-sounds",

  // Hulls, light, music and scenery.
  "ship-frame",
  "ship-pose",
  "bloom",
  "audio-context",
  "weapon-bus",
  "soundtrack",
  "sector-mood",
  "living-space",
  "carrier-model",

  // What changes a run from within: abilities, kinds of meteors, co-op, breaks.
  "coin-drops",
  "timed-effects",
  "effect-lights",
  "meteor-kinds",
  "coop",
  "joining",
  "lobby",
  "squad-hud",
  "expedition-events",
  "wave-banner",
  "sector-report",
  "y8-portal",

  // Menus, the way in and the first steps.
  "menu-screens",
  "command-deck",
  "free-deck",
  "quests",
  "campaign-page",
  "carrier-in-view",
  "sector-accent",
  "donation",
  "site-links",
  "owner-device",
  "training-rules",
  "next-goals",
  "install-offer",
  "updates",
  "desktop-window",
  "sign-in",
  "guest-reminders",
  "boot-overlay",
  "quick-start",
  "training-coach",
  "sector-unlocks",

  // The balance. What stands above is weighed by it, what stands below adds to its result.
  "sector-strength",
  "catch-up",
  "expedition",

  // Guns, and the looks and sounds of shots and ships.
  "shot-trails",
  "arsenal",
  "ship-looks",
  "show-moves",
  "hull-wounds",
  "dash-images",
  "contrails",
  "shots-in-flight",
  "weapon-recordings",
  "unlock-news",
  "lock-marker",
  "last-shot",
  "rail-charge",
  "charge-looks",

  // What a run adds to the fight: attacks, perks, defences, missions, modes, events.
  "shield-drones",
  "boss-attacks",
  "signature-bosses",
  "perks",
  "fleet-drones",
  "carrier-wounds",
  "defense-kit",
  "deck-turrets",
  "turret-looks",
  "emergency-dome",
  "defense-panel",
  "heavy-blows",
  "scorch-marks",
  "missions",
  "weapon-specializations",
  "missile-salvo",
  "elite-raiders",
  "endless-run",
  "endless-chip",
  "daily-challenge",
  "mode-rules",
  "mode-cards",
  "events",

  // What remains of a run: talents, counters, rewards.
  "pilot-talents",
  "lifetime-counters",
  "achievements",
  "weekly-missions-card",
  "run-telemetry",

  // Comfort, and pages of the deck.
  "effects-level",
  "steady-shaders",
  "first-time-hints",
  "gamepad",
  "ship-turntable",
  "scoreboard",
  "older-panel",
  "presentation",
  "places",
  "effect-chips",
  "stage-banner",
  "error-notices",
  "audio-console",

  // The pilot's hands: keys, dodges, pick-ups. The last word on each simulation step.
  "controls",
  "ship-down",
  "close-calls",
  "power-ups",
  "dodge-feedback",
  "perfect-dodge",
  "flight-step",
  "draw-between-steps",

  // What tells of all this, and outlasts the page.
  "story",
  "offline-worker",

  // A run's end and its very start. The account stands outside: a start that it refuses has changed nothing.
  "defeat-screen",
  "squad-report",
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
