/** The settings of this device. Each row has the default value (`initial`) and the text for the Settings page. */

export interface Choice<T> {
  value: T;
  text: string;
}

/** Switches, and numbers with a range. `id` is the id of the page's input element. */
export const GAMEPLAY = {
  damageNumbers: { initial: true, id: "v32DamageNumbers", label: "Damage Numbers" },
  bossTelegraphs: { initial: true, id: "v32BossTelegraphs", label: "Boss Telegraphs" },
  enemyRoleVfx: { initial: true, id: "v32EnemyRoleVfx", label: "Enemy Role VFX" },
  campaignMap: { initial: true, id: "v32CampaignMap", label: "Campaign Map" },
  colorblindWarnings: { initial: false, id: "v32Colorblind", label: "Colorblind Warning Boost" },
  /** Saved by an older version. The page now has `COMFORT.shake` instead. */
  screenShake: { initial: 1, min: 0, max: 1 },
  particleScale: { initial: 1, min: 0.25, max: 1.5, id: "v32ParticleScale", label: "Particle Amount" },
  effectIntensity: { initial: 1, min: 0.4, max: 1.2, id: "megaParticles", label: "Effect Intensity" },
  hudScale: { initial: 1, min: 0.75, max: 1.3, id: "v32HudScale", label: "HUD Scale" },
};

export type Amount = "on" | "reduced" | "off";

const AMOUNTS: readonly Choice<Amount>[] = [
  { value: "on", text: "On" },
  { value: "reduced", text: "Reduced" },
  { value: "off", text: "Off" },
];

/** The default follows the system's "reduce motion" setting. */
const prefersReducedMotion =
  typeof matchMedia !== "undefined" && matchMedia("(prefers-reduced-motion: reduce)").matches;
const MOTION: Amount = prefersReducedMotion ? "reduced" : "on";

/** A setting with a few possible values. */
const choice = <T>(initial: T, label: string, choices: readonly Choice<T>[], note = "") => ({
  initial,
  label,
  choices,
  note,
});

/** Accessibility and comfort. */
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
  weaponVol: { initial: 100, label: "Weapons volume", note: "Music and effects volume are in the Audio panel." },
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

/** Aiming and vibration. */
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
