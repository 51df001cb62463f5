/** The Weapons page: all guns, and the stats, bonus, specializations and next level of the selected one. */
import { html, nothing, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { cssColour } from "../../core/browser/css-colour";
import { ops } from "../../core/operations";
import { getWeaponLevel, getWeaponUpgradeCost } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import {
  calculateWeaponStats,
  formatScore,
  GUN_MILESTONES,
  WEAPONS,
  type WeaponRow,
  type WeaponStats,
} from "../../core/tables";
import { MAX_WEAPON_LEVEL } from "../../core/tables/constants";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { specializationsSection } from "./gun-specializations";
import { icon } from "./icons";
import { buyOrEquipWeapon, upgradeWeapon } from "./purchases";
import { shotPicture } from "./shot-pictures";

/**
 * Renders the list of guns beside the details of one of them, and passes purchases, equipping and
 * upgrades on to the purchase functions. The gun being viewed is kept here, apart from the
 * equipped one in `progress.weapon`, so that players can look at a gun without equipping it. Until
 * one is picked, the equipped gun is shown. Stats, prices and ownership are worked out anew in
 * each render, from the weapon tables and the saved progress.
 */
let selected = "";

/**
 * Changes only which gun is viewed. Equipping needs the button in the details.
 */
function select(id: string): void {
  selected = id;
  playUiSound("select");
  ops.renderMenus();
}

/** White guns are shown in yellow, to stand out from the white text. */
const pageColour = (weapon: WeaponRow) => cssColour(weapon.color === 0xffffff ? 0xffd34f : weapon.color);

export function weaponsCard(): TemplateResult {
  // If the id matches no row, the first weapon is shown, so the details have a gun to describe.
  const shown = WEAPONS.find((row) => row.id === (selected || progress.weapon)) ?? (WEAPONS[0] as WeaponRow);
  return html`<div class="dv-split">
    <div class="dv-list" role="group" aria-label="Weapons">${WEAPONS.map((row) => listItem(row, row === shown))}</div>
    ${detail(shown)}
  </div>`;
}

function listItem(weapon: WeaponRow, isShown: boolean): TemplateResult {
  const isOwned = progress.ownedWeapons.includes(weapon.id);
  // Owned guns show their level and the others their price. The equipped gun shows neither,
  // because "Equipped" takes the place of this tag.
  const tag = isOwned ? `Lv ${getWeaponLevel(weapon.id)}` : `${weapon.cost} c`;
  return html`<button
    type="button"
    class="dv-list-item ${isOwned ? "" : "locked"}"
    data-weapon=${weapon.id}
    aria-pressed=${isShown}
    style=${styleMap({ "--c": pageColour(weapon) })}
    @click=${() => select(weapon.id)}
  >
    <img src="assets/weapons/turret-${weapon.id}.png" alt="" loading="lazy" />
    <span>
      ${weapon.id === progress.weapon ? html`<em class="own">Equipped</em>` : html`<em>${tag}</em>`}
      <b>${weapon.name}</b><small>${weapon.role} · ${weapon.style}</small>
    </span>
  </button>`;
}

/**
 * `fireRate` is the time between volleys in milliseconds, so a lower value is faster. With 250 ms
 * and 2 shots per volley, this gives 4 × 2 = 8.
 */
const shotsPerSecond = (stats: WeaponStats) => (1000 / stats.fireRate) * stats.shots;

/**
 * Each `getValue` is applied to the viewed gun, its next level and all other guns, so it may
 * depend only on the stats it is given. `digits` sets the rounding and also the smallest gain that
 * is shown.
 */
const BARS: readonly {
  label: string;
  getValue(stats: WeaponStats): number;
  digits: number;
  unit?: string;
  /** A full bar is the highest value of all weapons, but at least this. */
  minFull?: number;
}[] = [
  { label: "Power (damage/s)", getValue: (stats) => stats.dps, digits: 1 },
  { label: "Fire rate", getValue: shotsPerSecond, digits: 1, unit: "/s" },
  { label: "Damage per shot", getValue: (stats) => stats.virizaDamage, digits: 2 },
  { label: "Shot speed", getValue: (stats) => stats.speed, digits: 2, minFull: 1 },
];

function detail(weapon: WeaponRow): TemplateResult {
  const level = getWeaponLevel(weapon.id);
  const isOwned = progress.ownedWeapons.includes(weapon.id);
  const stats = calculateWeaponStats(weapon, level);
  // Null for a gun that isn't owned or is at the highest level. This one value switches off the
  // gains, the preview bars and the upgrade button together.
  const next = isOwned && level < MAX_WEAPON_LEVEL ? calculateWeaponStats(weapon, level + 1) : null;
  // Each gun counts at its present level, so the scale of the bars moves as guns are upgraded.
  const all = WEAPONS.map((row) => calculateWeaponStats(row, getWeaponLevel(row.id)));
  // If the best gun has 40, a value of 30 fills 75% and a next level of 33 previews 82.5%. The
  // next level of the best gun can exceed the scale, so widths stop at 100%. A gain is shown only
  // from half of the last digit: with one digit 0.05 is the limit, which avoids a "+0.0". The
  // preview bar comes before the present value's bar in the markup.
  return html`<div class="dv-detail" style=${styleMap({ "--c": pageColour(weapon) })}>
    <header class="dv-detail-head">
      <div>
        <p class="dv-kicker">${weapon.role} weapon</p>
        <h2>${weapon.name}</h2>
        <p class="dv-desc">${weapon.description}</p>
        <p class="dv-note">${weapon.style} · ${shotsPerSecond(stats).toFixed(1)} shots/s · Level ${level}/${MAX_WEAPON_LEVEL}</p>
        <div class="dv-actions">${isOwned ? ownedActions(weapon, stats, next) : buyAction(weapon)}</div>
      </div>
      <div class="dv-gun">
        <img src="assets/weapons/turret-${weapon.id}.png" alt="${weapon.name} turret" />
        ${shotPicture(weapon.id)}
      </div>
    </header>
    <dl class="dv-bars">
      ${BARS.map(({ label, getValue, digits, unit = "", minFull = 0 }) => {
        const full = Math.max(minFull, ...all.map(getValue));
        const width = (value: number) => styleMap({ width: `${Math.min(100, (100 * value) / full)}%` });
        const value = getValue(stats);
        const gain = next ? getValue(next) - value : 0;
        return html`<div>
          <dt>${label}</dt>
          <dd>
            <b>${value.toFixed(digits)}${unit}</b>
            ${gain >= 0.5 * 10 ** -digits ? html`<em>+${gain.toFixed(digits)}</em>` : nothing}
          </dd>
          <div class="dv-bar">
            ${next ? html`<i class="next" style=${width(getValue(next))}></i>` : nothing}
            <i style=${width(value)}></i>
          </div>
        </div>`;
      })}
    </dl>
    ${bonus(weapon, level)} ${specializationsSection(weapon.id)}
    <dl class="dv-bars dv-level">
      <div>
        <dt>Weapon level</dt>
        <dd><b>${level} / ${MAX_WEAPON_LEVEL}</b></dd>
        <div class="dv-bar"><i style=${styleMap({ width: `${(100 * level) / MAX_WEAPON_LEVEL}%` })}></i></div>
      </div>
    </dl>
  </div>`;
}

/** The gun's bonus, and the levels at which it improves. */
function bonus({ bonus: name, bonusText: [early, strong] }: WeaponRow, level: number): TemplateResult {
  // Pairs of the level needed and the text. The list below keeps this order and doesn't sort by
  // level.
  const milestones = [
    [GUN_MILESTONES.strongBonus, strong],
    [GUN_MILESTONES.markTwo, "Turret Mk II: bigger, glowing ring."],
    [GUN_MILESTONES.markThree, "Turret Mk III: brightest core, double ring."],
  ] as const;
  // The paragraph describes the bonus as it works now and switches to the strong text exactly at
  // its milestone. The list names the strong text from the start, as a goal, and lights each entry
  // once its level is reached.
  return html`<section class="dv-bonus">
    <h3>Bonus: ${name}</h3>
    <p>${level < GUN_MILESTONES.strongBonus ? early : strong}</p>
    <ul>
      ${milestones.map(([needed, text]) => html`<li class=${level >= needed ? "lit" : ""}><b>Level ${needed}</b>${text}</li>`)}
    </ul>
  </section>`;
}

function buyAction(weapon: WeaponRow): TemplateResult {
  // Rounded up, so that a fraction of a coin still counts as missing: a price of 500 with 499.5
  // coins gives 1 and disables the button. With more coins than needed, the result stays 0 instead
  // of going negative.
  const missing = Math.max(0, Math.ceil(weapon.cost - progress.coins));
  return html`<button type="button" class="dv-btn primary" ?disabled=${missing > 0} @click=${() => equip(weapon.id)}>
    Buy <small>${formatScore(weapon.cost)} coins${missing > 0 ? ` · ${formatScore(missing)} more needed` : ""}</small>
  </button>`;
}

/**
 * Serves both the Buy and the Equip button, and passes on only the id. The sound plays first and
 * doesn't depend on the result.
 */
function equip(id: string): void {
  playUiSound("module");
  buyOrEquipWeapon(id);
}

/**
 * Called only for owned guns, so a null `next` can only mean the highest level here, and the
 * disabled "Max level" button takes the place of the upgrade.
 */
function ownedActions(weapon: WeaponRow, stats: WeaponStats, next: WeaponStats | null): TemplateResult {
  const isEquipped = weapon.id === progress.weapon;
  const price = getWeaponUpgradeCost(weapon);
  // The upgrade button compares the exact coins with the price, and shows the damage per second
  // before and after, such as 12.0 → 13.5.
  return html`<button type="button" class="dv-btn" ?disabled=${isEquipped} @click=${() => equip(weapon.id)}>
      ${isEquipped ? "Equipped" : "Equip"}
    </button>
    ${
      next
        ? html`<button
          type="button"
          class="dv-btn primary"
          data-upgrade-weapon=${weapon.id}
          ?disabled=${progress.coins < price}
          @click=${() => upgrade(weapon.id)}
        >
          Upgrade to Lv ${next.level}
          <small>${icon("coin")} ${formatScore(price)} coins · ${stats.dps.toFixed(1)} → ${next.dps.toFixed(1)} dmg/s</small>
        </button>`
        : html`<button type="button" class="dv-btn" disabled>Max level</button>`
    }`;
}

/**
 * As in `equip`, the sound is played before the purchase is tried.
 */
function upgrade(id: string): void {
  playUiSound("module");
  upgradeWeapon(id);
}
