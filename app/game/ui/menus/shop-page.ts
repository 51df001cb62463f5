/** The Shop page: hull, armor and carrier upgrades, and engine trails. */
import { html, nothing, type TemplateResult } from "lit-html";
import { styleMap } from "lit-html/directives/style-map.js";
import { cssColour } from "../../core/browser/css-colour";
import { safeStorageGet, safeStorageSet } from "../../core/browser/storage";
import { ops } from "../../core/operations";
import { clampUpgradeLevel } from "../../core/state/lookups";
import { progress } from "../../core/state/progress";
import { run } from "../../core/state/run";
import { COSMETICS, type CosmeticRow, formatScore, getItemRarity, SHOP_TABS } from "../../core/tables";
import { MAX_PLAYER_UPGRADE_LEVEL } from "../../core/tables/constants";
import { playUiSound } from "../../engine/audio/interface-sounds";
import { getPlayerUpgradeCost } from "../../progression/balance/ship-strength";
import { carrierPanel } from "./carrier-upgrades";
import { enginePicture } from "./engine-pictures";
import { icon } from "./icons";
import { buyOrEquipCosmetic, upgradePlayerStat } from "./purchases";

const SEARCH_KEY = "virizaV106ShopSearch";
const VIEW_KEY = "virizaV106ShopView";

interface Offer {
  /** What the search looks through. */
  text: string;
  owned: boolean;
  equipped: boolean;
  affordable: boolean;
  card: TemplateResult;
}

/**
 * Each key is also the option value in the select and the text saved under VIEW_KEY, so after a
 * key is renamed, a saved choice of the old one falls back to "all". "Affordable" includes owned
 * items, whatever they cost.
 */
const VIEWS = {
  all: { label: "All items", fits: () => true },
  owned: { label: "Owned", fits: (offer: Offer) => offer.owned },
  equipped: { label: "Equipped", fits: (offer: Offer) => offer.equipped },
  affordable: { label: "Affordable", fits: (offer: Offer) => offer.affordable || offer.owned },
};
type View = keyof typeof VIEWS;

let search = safeStorageGet(SEARCH_KEY) ?? "";
/**
 * Runs while the module loads, so VIEWS has to be initialised above this line.
 */
let view = storedView(safeStorageGet(VIEW_KEY));

/**
 * Turns a stored or selected text into a valid view. Object.hasOwn refuses inherited names such as
 * "toString", for which VIEWS has no row with a `fits` function.
 */
function storedView(value: string | null): View {
  return value !== null && Object.hasOwn(VIEWS, value) ? (value as View) : "all";
}

/** Weapons have their own page. */
const TABS = SHOP_TABS.filter((tab) => tab.id !== "weapons");

/**
 * Builds the page from the open tab, the saved filters and the player's progress. Nothing is kept
 * between calls, so each change has to be followed by ops.renderMenus() to become visible.
 */
export function shopCard(): TemplateResult {
  // An id that isn't in TABS, such as "weapons", shows the first tab. run.currentShopTab itself
  // stays as it is.
  const tab = TABS.find((row) => row.id === run.currentShopTab) ?? TABS[0];
  // Any tab other than "cosmetics" shows the two upgrades.
  const offers =
    tab?.id === "cosmetics" ? COSMETICS.map(cosmeticOffer) : [upgradeOffer("health"), upgradeOffer("armor")];
  const wanted = search.trim().toLowerCase();
  // An offer has to pass both the view and the search. An empty search matches everything, because
  // every string includes "". The carrier grid isn't filtered.
  const shown = offers.filter((offer) => VIEWS[view].fits(offer) && offer.text.toLowerCase().includes(wanted));
  return html`<header class="dv-page-head">
      <h2>Shop</h2>
      <div class="dv-tabs" role="group" aria-label="Shop sections">
        ${TABS.map(
          (row) => html`<button
            type="button"
            data-shop-tab=${row.id}
            aria-pressed=${row === tab}
            @click=${() => openTab(row.id)}
          >
            ${row.name}
          </button>`,
        )}
      </div>
      ${searchTools(shown.length, offers.length)}
    </header>
    <details id="virizaV106CarrierDetails" class=${wanted ? "below" : ""}>
      <summary>Carrier Upgrade Grid</summary>
      ${carrierPanel()}
    </details>
    <div id="shopList" class="dv-shop">${shown.length > 0 ? shown.map((offer) => offer.card) : emptyList()}</div>`;
}

/**
 * `total` counts the offers of the open tab before filtering, not those of the whole shop. Each
 * control passes the other one's current value to filterBy, so that changing one keeps the other.
 */
function searchTools(shown: number, total: number): TemplateResult {
  return html`<div id="virizaV106ShopTools" class="dv-tools">
    <input
      id="virizaV106ShopSearch"
      type="search"
      aria-label="Search shop"
      placeholder="Search loadouts and upgrades"
      .value=${search}
      @input=${(event: Event) => filterBy(view, (event.target as HTMLInputElement).value)}
    />
    <select
      id="virizaV106ShopView"
      aria-label="Filter shop items"
      @change=${(event: Event) => filterBy(storedView((event.target as HTMLSelectElement).value), search)}
    >
      ${Object.entries(VIEWS).map(([id, row]) => html`<option value=${id} .selected=${id === view}>${row.label}</option>`)}
    </select>
    <span id="virizaV106ShopCount">${shown} of ${total} visible</span>
  </div>`;
}

/** The filters are saved, so an empty list has to explain itself the next day. */
function emptyList(): TemplateResult {
  // Leaves out filters that aren't in use. The view "owned" with the search "ion " gives “Owned”
  // and “ion”.
  const filters = [view === "all" ? "" : VIEWS[view].label, search.trim()].filter(Boolean);
  return html`<div>
    <p>Nothing here fits ${filters.map((filter) => `“${filter}”`).join(" and ")}.</p>
    <button type="button" class="dv-btn" @click=${() => filterBy("all", "")}>Show all items</button>
  </div>`;
}

/**
 * The view and the search stay as they are, so they also apply to the newly opened tab.
 */
function openTab(id: string): void {
  run.currentShopTab = id;
  playUiSound("click");
  ops.renderMenus();
}

/**
 * Both variables have to be set before the menus are rendered, because shopCard reads them. The
 * search keeps its spaces while the player types, but is saved without those at its ends.
 */
function filterBy(newView: View, newSearch: string): void {
  view = newView;
  search = newSearch;
  safeStorageSet(VIEW_KEY, view);
  safeStorageSet(SEARCH_KEY, search.trim());
  ops.renderMenus();
}

/**
 * The levels and maximums are functions, so that each render reads the current progress and ops is
 * only used once a card is built.
 */
const UPGRADES = {
  health: {
    name: "Hull Plating",
    icon: "hull",
    level: () => clampUpgradeLevel(progress.healthLevel),
    maximum: (level: number) => ops.getMaxHealth(level),
    text: (level: number, maximum: number) => `Hull level ${level}/45. Current max hull: ${maximum}.`,
    unit: "hull",
  },
  armor: {
    name: "Armor Layer",
    icon: "armor",
    level: () => clampUpgradeLevel(progress.armorLevel),
    maximum: (level: number) => ops.getMaxArmor(level),
    text: (level: number, maximum: number) => `Armor level ${level}/45. Current max armor: ${maximum}.`,
    unit: "armor",
  },
} as const;

/**
 * A maxed upgrade counts as owned, so it appears under "Owned" and also under "Affordable",
 * although its button is disabled. Upgrades are never equipped, so the view "Equipped" is empty on
 * their tab.
 */
function upgradeOffer(type: keyof typeof UPGRADES): Offer {
  const row = UPGRADES[type];
  const level = row.level();
  const isMaxed = level >= MAX_PLAYER_UPGRADE_LEVEL;
  const cost = getPlayerUpgradeCost(type);
  // Also calculated at the highest level, but the card only shows it below that.
  const current = row.maximum(level);
  const next = row.maximum(level + 1);
  // What one more armor level adds to the carrier. It is calculated for both upgrades, but only
  // shown on the armor card, and only below the highest level.
  const carrierGain = ops.getCarrierMaxIntegrity(progress.armorLevel + 1) - ops.getCarrierMaxIntegrity();
  const affordable = !isMaxed && progress.coins >= cost;
  // Used on the card and in the search, so "hull level 12" finds the hull upgrade while it is at
  // that level.
  const text = row.text(level, current);
  return {
    text: `${row.name} ${text}`,
    owned: isMaxed,
    equipped: false,
    affordable,
    card: html`<section class="dv-upgrade">
      ${icon(row.icon)}
      <h3>${row.name}</h3>
      <p>${text}</p>
      <p class="dv-change">
        <b>${current}</b>
        ${isMaxed ? nothing : html`<span aria-label="becomes">→</span><b class="next">${next}</b> ${row.unit}`}
        ${type === "armor" && !isMaxed ? html`<small>Carrier integrity +${carrierGain}</small>` : nothing}
      </p>
      <div class="dv-bar"><i style=${styleMap({ width: `${(100 * level) / MAX_PLAYER_UPGRADE_LEVEL}%` })}></i></div>
      <button
        type="button"
        class="dv-btn primary"
        data-upgrade-stat=${type}
        aria-label="Upgrade ${row.name}, ${formatScore(cost)} coins"
        ?disabled=${!affordable}
        @click=${() => upgradePlayerStat(type)}
      >
        Upgrade ${icon("coin")} ${formatScore(cost)}
      </button>
    </section>`,
  };
}

/**
 * Ownership, equipment and price are checked independently. An owned trail that costs more than
 * the player's coins can still be equipped, while the button of the equipped one is disabled.
 */
function cosmeticOffer(row: CosmeticRow): Offer {
  const owned = progress.ownedCosmetics.includes(row.id);
  const equipped = progress.cosmetic === row.id;
  const affordable = progress.coins >= row.cost;
  // The rarity follows from the price alone. It is part of the search text, so typing a rarity
  // lists its trails.
  const rarity = getItemRarity(row.cost);
  const price = formatScore(row.cost);
  // Only used for owned trails. The others show their price instead.
  const state = equipped ? "Equipped" : "Equip";
  return {
    text: `${row.name} ${row.description} ${rarity}`,
    owned,
    equipped,
    affordable,
    card: html`<section
      class="dv-look ${equipped ? "equipped" : ""}"
      style=${styleMap({ "--c": cssColour(row.color), "--c2": cssColour(row.accent) })}
    >
      ${enginePicture(row.trail)}
      <p class="dv-kicker">${rarity}</p>
      <h3>${row.name}</h3>
      <p>${row.description}</p>
      <button
        type="button"
        class="dv-btn"
        data-cosmetic=${row.id}
        aria-label=${owned ? `${state} ${row.name}` : `Buy ${row.name}, ${price} coins`}
        ?disabled=${equipped || !(owned || affordable)}
        @click=${() => buyOrEquipCosmetic(row.id)}
      >
        ${owned ? state : html`Buy ${icon("coin")} ${price}`}
      </button>
    </section>`,
  };
}
