/** The pilot's settings on this device, a row for each: where it begins, and what the Settings page says of it. */

export interface Choice<T> {
  value: T;
  text: string;
}

/** Switches, and amounts between two ends. `id` is the field's on the page. */
export const GAMEPLAY = {
  damageNumbers: { start: true, id: "v32DamageNumbers", label: "Damage Numbers" },
  bossTelegraphs: { start: true, id: "v32BossTelegraphs", label: "Boss Telegraphs" },
  enemyRoleVfx: { start: true, id: "v32EnemyRoleVfx", label: "Enemy Role VFX" },
  campaignMap: { start: true, id: "v32CampaignMap", label: "Campaign Map" },
  colorblindWarnings: { start: false, id: "v32Colorblind", label: "Colorblind Warning Boost" },
  /** What an older slider has left of the picture's shake; the comfort settings have its place on the page. */
  screenShake: { start: 1, least: 0, most: 1 },
  particleScale: { start: 1, least: 0.25, most: 1.5, id: "v32ParticleScale", label: "Particle Amount" },
  effectIntensity: { start: 1, least: 0.4, most: 1.2, id: "megaParticles", label: "Effect Intensity" },
  hudScale: { start: 1, least: 0.75, most: 1.3, id: "v32HudScale", label: "HUD Scale" },
};

export type Amount = "on" | "reduced" | "off";

const AMOUNTS: readonly Choice<Amount>[] = [
  { value: "on", text: "On" },
  { value: "reduced", text: "Reduced" },
  { value: "off", text: "Off" },
];

/** Until the pilot has chosen, the system's wish for less motion holds. */
const wantsLess = typeof matchMedia !== "undefined" && matchMedia("(prefers-reduced-motion: reduce)").matches;
const MOTION: Amount = wantsLess ? "reduced" : "on";

/** One of a few. */
const choice = <T>(start: T, label: string, choices: readonly Choice<T>[], note = "") => ({
  start,
  label,
  choices,
  note,
});

/** What suits the pilot's eyes and ears. */
export const COMFORT = {
  shake: choice(MOTION, "Screen shake", AMOUNTS),
  flashes: choice(MOTION, "Flashes", AMOUNTS, "Screen flashes on big hits, boss kills and damage."),
  colorblind: choice<boolean>(
    false,
    "Boss warnings",
    [
      { value: false, text: "Standard" },
      { value: true, text: "Colorblind" },
    ],
    "Colorblind-friendly: orange danger zones marked with an X, blue safe gap.",
  ),
  effects: choice<"auto" | "full" | "low">(
    "auto",
    "Effects",
    [
      { value: "auto", text: "Auto" },
      { value: "full", text: "Full" },
      { value: "low", text: "Low" },
    ],
    "Auto lowers effects when the game drops under 30 FPS.",
  ),
  /** 0 to 100. */
  weaponVol: { start: 100, label: "Weapons volume", note: "Music and effects volume are in the Audio panel below." },
  stats: choice<boolean>(
    true,
    "Anonymous stats",
    [
      { value: true, text: "On" },
      { value: false, text: "Off" },
    ],
    "Sends a short run summary (sector, weapon, FPS, no name) to help balance the game.",
  ),
};

/** How the pilot shoots: who aims, and whether the phone trembles. */
export const SHOOTING = {
  aim: choice<"auto" | "manual">(
    "auto",
    "Aim mode",
    [
      { value: "auto", text: "Auto aim" },
      { value: "manual", text: "Manual aim" },
    ],
    "Auto: the guns pick the most dangerous target. Manual: they only fire at the target you click or tap.",
  ),
  vibrate: choice<boolean>(
    true,
    "Vibration",
    [
      { value: true, text: "Vibration on" },
      { value: false, text: "Vibration off" },
    ],
    "Short vibration on phones when Rail, Nova or Void fire.",
  ),
};
